#include "race/results/RaceRewardPanel.h"

#include <algorithm>

#include "career/CupManager.h"
#include "career/Leagues.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "player/record/PlayerWalletManager.h"
#include "progression/RewardClaims.h"
#include "race/rules/SettleRace.h"

namespace vexa {

// Races pay crate points out of a tank, which fills again with time. While the tank is empty, races pay no crate
// points. This never happens to a new player: until he has won some trophies, his tank is always full.

static RegisterComponent<RaceRewardPanel> registered("RaceRewardPanel");
static RegisterCall<&RaceRewardPanel::DisplayRewards> displays("RaceRewardPanel.DisplayRewards");
static RegisterCall<&RaceRewardPanel::OnMultiplyRewardsClicked> triples("RaceRewardPanel.OnMultiplyRewardsClicked");
static RegisterCall<&RaceRewardPanel::OnMissOutMultiplyClicked> declines("RaceRewardPanel.OnMissOutMultiplyClicked");

static constexpr float BetweenRewards = 0.3f;  // seconds

static void Switch(const Ref<Object>& object, bool on) {
    if (object) object->SetActive(on);
}

// Shows the next reward of the player's career, or that he has just reached it. `now` and `before` are his trophies now
// and before this race.
static void ShowNextCareerReward(UIRewardItem& trophies, int now, int before) {
    const std::vector<int>& steps = GetCareerTrack().Config.UnlockRequirements;  // the trophies for each reward
    const auto next = std::ranges::upper_bound(steps, before);
    if (next == steps.end()) return;
    const bool isReached = now >= *next;
    trophies.ShowGoal(
        now, *next,
        isReached ? Localization::Translate("General/Terms/Ready") : ToMoneyFormat(now) + "/" + ToMoneyFormat(*next));
}

// The goal for which the player collects trophies is the next league to open. When all are open, it is the next reward.
static void ShowNextGoal(UIRewardItem& trophies) {
    const int now = PlayerData::Self->Progression.CareerTrophies;
    const int won = std::max(0, trophies.Reward.Amount);  // 0 when the race has cost him trophies
    const int before = now - won;
    const RacingLeague* next = Leagues::NextToOpen(before);
    if (!next) return ShowNextCareerReward(trophies, now, before);
    const int needed = next->UnlockTrophyRequirement;
    const bool isOpen = now >= needed;
    trophies.ShowGoal(now, needed,
                      isOpen ? Localization::Translate("Career/League/Opened", next->Name())
                             : next->Name() + " " + ToMoneyFormat(now) + "/" + ToMoneyFormat(needed));
}

static void FillTile(UIRewardItem& item, const RewardDataDTO& reward) {
    item.Fill(reward);
    if (reward.RewardType == RewardType::SilverChestPoints) item.ShowCrate();
    if (reward.RewardType == RewardType::Trophies) ShowNextGoal(item);
    // Coins are no prize for the place: the player has picked them up on the road.
    if (reward.RewardType == RewardType::Currency)
        item.Name->Value = Localization::Translate("Menu/Race End Screen/Picked Up", item.Name->Value);
}

void RaceRewardPanel::Initialize(int position, const std::vector<RewardDataDTO>& rewards,
                                 std::function<void()> onDisplay) {
    _onDisplay = std::move(onDisplay);
    constexpr int NumberSize = 200, SuffixSize = 120;
    inspCupPosition->Value = position > 0 ? ToPositionFormat(position, NumberSize, SuffixSize) : "";
    // No template has an inspDoubleRewardsButton yet. The offer to triple rewards is the inspTripleOfferContainer.
    for (const Ref<Object>& button : {inspExitButton, inspDoubleRewardsButton, inspPlayAgainButton})
        Switch(button, false);
    for (const RewardDataDTO& reward : rewards) {
        auto& item = Make<UIRewardItem>(inspUIRewardItem, &inspUIRewardItemCollection->Owner());
        FillTile(item, reward);
        item.Hide(0);
        inspUIRewardItemCollection->AddItem(item);
    }
    ShowOffer(FindTripleOffer(rewards));
    // Only races for trophies pay crate points.
    const bool isForTrophies = std::ranges::count(rewards, RewardType::Trophies, &RewardDataDTO::RewardType) > 0;
    _showsTank = isForTrophies && PlayerWalletManager::CanTankRunEmpty();
    ShowTank();
}

// What the player gets for watching an advertisement.
static std::string PromiseOf(const TripleOffer& offer) {
    if (offer.CratePoints && offer.EventPoints) return Localization::Translate("Menu/Race End Screen/Triple/Both");
    if (offer.CratePoints) return Localization::Translate("Menu/Race End Screen/Triple/Crates");
    // Only the event points are tripled. The tank holds too little to triple the crate points as well, but the player
    // gets what is left in it.
    const int left = PlayerData::Self->Wallet.LootBoxData.UnclaimedChestPoints;
    return left > 0 ? Localization::Translate("Menu/Race End Screen/Triple/Rest", std::to_string(left))
                    : Localization::Translate("Menu/Race End Screen/Triple/Challenge");
}

void RaceRewardPanel::ShowOffer(const TripleOffer& offer) {
    const bool isOffered = offer.CratePoints || offer.EventPoints;
    Switch(inspTripleOfferContainer, isOffered);
    if (!inspTripleOfferContainer || !isOffered) return;
    // A VIP watches no advertisement, and sees his badge instead.
    const std::string price =
        PlayerData::Self->Profile.IsVIP ? TextIcons::Vip : Localization::Translate("Menu/Race End Screen/Triple/Ad");
    inspTripleOfferContainer->Get<LocalizedButton>()->SetLocalizedText(price + " " + PromiseOf(offer));
}

UIRewardItem* RaceRewardPanel::FindTile(RewardType type) const {
    for (const auto& listed : inspUIRewardItemCollection->Items) {
        auto& item = dynamic_cast<UIRewardItem&>(*listed.Get());
        if (item.Reward.RewardType == type) return &item;
    }
    return nullptr;
}

void RaceRewardPanel::ShowTank() {
    if (!unclaimedChestTokensText) return;
    unclaimedChestTokensText->Owner().SetActive(false);
    if (!_showsTank) return;
    const LootBoxData& tank = PlayerData::Self->Wallet.LootBoxData;
    const int left = tank.UnclaimedChestPoints;
    const double untilRefill = TimeUtils::RemainingTime(PlayerWalletManager::NextUnclaimedChestPoints(tank));
    // The text doesn't count down, so a time of a few seconds would soon be wrong. It says a minute instead.
    constexpr double Minute = 60;
    const std::string refill = " " + TimeUtils::GetDuration(std::max(Minute, untilRefill));
    if (const UIRewardItem* cratePoints = FindTile(RewardType::SilverChestPoints)) {
        cratePoints->Note->Value = left > 0
                                       ? Localization::Translate("Menu/Race End Screen/Tank Left", std::to_string(left))
                                       : Localization::Translate("Menu/Tank/Next") + refill;
        return;
    }
    // The race has paid no crate points, because the tank was empty before it.
    unclaimedChestTokensText->Value = Localization::Translate("Menu/Race End Screen/Tank Empty") + refill;
    unclaimedChestTokensText->Owner().SetActive(true);
}

void RaceRewardPanel::DisplayRewards() {
    inspUIRewardItemCollection->ShowItems(BetweenRewards);
    _onDisplay();
    constexpr float UntilButtons = 0.4f;  // seconds: the player needn't wait for the last reward
    After(UntilButtons, [this] { AllowContinue(); });
}

void RaceRewardPanel::AllowContinue() {
    for (const Ref<Object>& button : {inspExitButton, inspDoubleRewardsButton, inspPlayAgainButton})
        Switch(button, true);
}

void RaceRewardPanel::OnMissOutMultiplyClicked() { Switch(inspTripleOfferContainer, false); }

void RaceRewardPanel::OnMultiplyRewardsClicked() {
    Switch(inspTripleOfferContainer, false);
    Ref<RaceRewardPanel> self = this;
    // A VIP sees no advertisement: his result is `Finished` at once.
    Ask<Ads>().ShowAd(AdPlacement::TripleSeasonPoints, [self](ShowResult result) {
        if (self) self->OnRewardAdCallback(result);
    });
}

void RaceRewardPanel::OnRewardAdCallback(ShowResult result) {
    if (result != ShowResult::Finished) return;
    Ask<Ads>().ResetAdTimers();
    MultiplyRewards(Gval::rewardMultiplier);
}

void RaceRewardPanel::MultiplyRewards(int multiplier) {
    CupManager& cups = CupManager::Instance();
    cups.SetRewardsMultiplier(multiplier);  // pays the difference
    if (!cups.LastReward) return;
    float delay = 0;  // seconds until a tile shows its new amount; also grows for tiles that stay as they are
    for (const auto& listed : inspUIRewardItemCollection->Items) {
        auto& item = dynamic_cast<UIRewardItem&>(*listed.Get());
        RewardDataDTO reward = item.Reward;
        if (reward.RewardType == RewardType::SilverChestPoints) reward.Amount = cups.LastReward->ChestPoints;
        if (reward.RewardType == RewardType::EventMilestonePoints) reward.Amount = cups.LastReward->MilestonePoints;
        const bool hasGrown = reward.Amount != item.Reward.Amount;
        if (hasGrown) {
            FillTile(item, reward);
            item.Show(delay);
        }
        delay += BetweenRewards;
    }
    ShowTank();
}

}  // namespace vexa
