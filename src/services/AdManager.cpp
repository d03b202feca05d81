#include "services/AdManager.h"

#include <cmath>

#include "core/flow/TransitionManager.h"
#include "core/ports/Career.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "services/TransitionScreenAds.h"

namespace vexa {

// Longer than any advertisement: the menu opens even if one never reports its end.
static constexpr float LongestBreak = 60;  // seconds

struct PlacementInfo {
    // The statistics count under `Name` how often an advertisement was offered or started here. Under `Purchase`, which
    // names what the player gets for watching, they count how the advertisements ended.
    const char* Name;
    const char* Purchase;
    const char* Service;  // the placement's name at the advertisement service
    AdKind Kind = AdKind::RewardedVideo;
};

static const PlacementInfo& InfoOf(AdPlacement placement) {
    static constexpr PlacementInfo infos[] = {
        // in the order of AdPlacement
        {"LootBoxOpening", "LootBoxOpening", "DefaultRewardedVideo"},
        {"BonusRaceReward", "BonusRaceReward", "BonusRewardBetweenRaces"},
        {"DailyDeal", "DailyDealAdPurchase", "DailyDealVideo"},
        {"TicketAd", "TicketAdPurchace", "EventTicket"},  // misspelt, as in the statistics
        {"InterstitialBetweenCups", "", "InterstitialBetweenCups", AdKind::Interstitial},
        {"BonusRaceReward", "TripleSeasonPoints", "BonusRewardBetweenRaces"},
    };
    return infos[static_cast<std::size_t>(placement)];
}

static PlayerProgression& Progression() { return PlayerData::Self->Progression; }

void AdManager::Initialize() {
    _mediation.Initialize();
    ResetForcedAdTimer();
}

void AdManager::ResetForcedAdTimer() {
    _nextForcedAdTime = Time::UnscaledNow() + static_cast<double>(Gval::forcedAdTimeIntervalAndroid);
}

static constexpr const char* LastBonusOfferClaimed = "LastBonusOfferClaimed";

std::int64_t AdManager::LastBonusRewardAdPlayed() { return Preferences::GetTime(LastBonusOfferClaimed); }

void AdManager::ResetAdTimers() {
    ResetForcedAdTimer();
    Preferences::Set(LastBonusOfferClaimed, TimeUtils::CurrentTime());
}

// VIP players get the reward without the advertisement.
static bool IsFreeForVip(AdKind kind) {
    return kind == AdKind::RewardedVideo && PlayerData::Self && PlayerData::Self->Profile.IsVIP;
}

// Developers can get the reward without the advertisement, too. It counts as one that was watched to its end.
static bool IsFreeForDeveloper(AdKind kind) {
    return kind == AdKind::RewardedVideo && EnvironmentSettings::Active().DisableAdsWhenBuyingWithAds;
}

bool AdManager::IsVideoAvailable(AdPlacement placement) {
    const PlacementInfo& info = InfoOf(placement);
    return IsFreeForVip(info.Kind) || IsFreeForDeveloper(info.Kind) || _mediation.IsAvailable(info.Kind, info.Service);
}

void AdManager::ShowAd(AdPlacement placement, std::function<void(ShowResult)> callback) {
    const PlacementInfo& info = InfoOf(placement);
    if (IsFreeForVip(info.Kind)) {
        if (callback) callback(ShowResult::Finished);
        return;
    }
    const auto tell = [&info, callback = std::move(callback)](ShowResult result) {
        static constexpr const char* ends[] = {StatIds::AD_OFFER_FINISHED, StatIds::AD_OFFER_CANCELLED,
                                               StatIds::AD_OFFER_FAILED};  // in the order of ShowResult
        if (info.Kind == AdKind::RewardedVideo)
            StatsManager::Instance().UpdateStat(CumulativeStat(ends[static_cast<int>(result)], 1, info.Purchase));
        if (callback) callback(result);
    };
    if (IsFreeForDeveloper(info.Kind)) return tell(ShowResult::Finished);
    StatsManager::Instance().UpdateStat(CumulativeStat(StatIds::AD_OFFER_SEEN, 1, info.Name));
    if (!IsVideoAvailable(placement)) return tell(ShowResult::Failed);
    if (info.Kind == AdKind::RewardedVideo)
        StatsManager::Instance().UpdateStat(CumulativeStat(StatIds::AD_OFFER_STARTED, 1, info.Name));
    _mediation.Show(info.Kind, info.Service, tell);
}

// `action` begins the next race. Forced advertisements have no placement of their own: they count as those for a crate.
void AdManager::ShowForcedAd(std::function<void()> action) {
    const bool isDue = Gval::forcedAdsEnabled && PlayerData::Self && !PlayerData::Self->Profile.IsVIP &&
                       Time::UnscaledNow() > _nextForcedAdTime &&
                       Progression().CareerTrophies > Gval::forcedAdsMinimumTrophyPoints;
    if (!isDue) return action();
    if (!IsVideoAvailable(AdPlacement::LootBoxOpening)) {
        ShowAd(AdPlacement::LootBoxOpening, {});  // shows nothing, but counts the failure
        return action();
    }
    ShowAd(AdPlacement::LootBoxOpening, [this, action = std::move(action)](ShowResult result) {
        // The race begins in any case. After an advertisement that wasn't seen to its end, another one is due before
        // the next race.
        if (result == ShowResult::Finished) ResetForcedAdTimer();
        action();
    });
}

// A beginner who loses isn't made to watch an advertisement for it.
static bool IsBeginnersLoss() {
    static constexpr float FirstDays = 3;  // days of play
    return Ask<Career>().HasLostCup() &&
           StatsManager::Instance().StatDictionary.at(StatIds::DAYS_PLAYED)->Amount <= FirstDays;
}

// A break may come after the 2nd, 4th, 8th, 10th race of a session and so on. After each third race the player may be
// offered to triple his rewards instead, by watching an advertisement.
bool AdManager::CommercialBreakCheck() {
    StatsManager& stats = StatsManager::Instance();
    // GAMES_PLAYED begins at 0 again in each session.
    const int playedInSession = static_cast<int>(stats.StatDictionary.at(StatIds::GAMES_PLAYED)->Amount);
    _isBreakApproved = playedInSession % 2 == 0 && playedInSession % 3 != 0 &&
                       stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE) &&
                       !Progression().HasModifier(Constants::MODIFIER_COMMERCIAL_BREAKS_DISABLED) && !IsBeginnersLoss();
    // The break stays approved when no advertisement is ready now: ShowInterstitial may find one later.
    return _isBreakApproved && IsVideoAvailable(AdPlacement::InterstitialBetweenCups);
}

Routine AdManager::ShowInterstitial() {
    const bool wasApproved = std::exchange(_isBreakApproved, false);
    if (!wasApproved) co_return;
    // The player's record counts the day's breaks, also those without an advertisement. Nothing reads that number yet.
    const std::string_view counter = Constants::MODIFIER_INTERSTITIAL_PROGRESS;
    if (!Progression().HasModifier(counter)) Progression().AddModifier(counter, 0);
    Progression().GetModifier(counter)->Value += 1;
    const bool isPaidOff = Progression().HasModifier(Constants::MODIFIER_COMMERCIAL_BREAKS_DISABLED);
    if (isPaidOff) co_return;  // a payment may have gone through since the break was approved
    const auto isOver = std::make_shared<bool>(false);
    ShowAd(AdPlacement::InterstitialBetweenCups, [this, isOver](ShowResult result) {
        // The player has seen an advertisement: none is forced on him before the next race.
        if (result == ShowResult::Finished) ResetForcedAdTimer();
        // The curtain still announces the break. Now it gets its usual look for the way to the menu.
        if (auto* curtain = TransitionManager::Instance()) curtain->Initialize(SceneTransitions::ToMenu);
        *isOver = true;
    });
    const double end = Time::UnscaledNow() + static_cast<double>(LongestBreak);
    co_await Until([isOver, end] { return *isOver || Time::UnscaledNow() > end; });
}

bool AdManager::FillTransitionAd(Object& panel) {
    if (panel.Children().empty() && !Instantiate("widgets/transition-product", &panel)) return false;
    const TransitionScreenAd& ad = TransitionScreenAd::Random();
    Object& view = *panel.Children().front();
    view.Find("Picture")->Get<Image>()->Sprite = ad.ProductSprite();
    view.Find("Name")->Get<Text>()->Value = ad.ProductName();
    view.Find("Slogan")->Get<Text>()->Value = Localization::Translate(ad.Slogan);
    return true;
}

}  // namespace vexa
