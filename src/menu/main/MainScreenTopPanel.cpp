#include "menu/main/MainScreenTopPanel.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

#include "career/Leagues.h"
#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/widgets/IconFlight.h"
#include "engine/base/Localization.h"
#include "engine/input/Input.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/main/PopupSettings.h"
#include "player/record/PlayerData.h"
#include "progression/PopupLevelUp.h"
#include "progression/RewardClaims.h"
#include "progression/rewards/UIRewardItem.h"
#include "social/PlayerInfoEditPanel.h"

namespace vexa {

static const RegisterComponent<MainScreenTopPanel> registered("MainScreenTopPanel");
static const RegisterCall<&MainScreenTopPanel::OnSettingsButtonClicked> settings(
    "MainScreenTopPanel.OnSettingsButtonClicked");
static const RegisterCall<&MainScreenTopPanel::OnPlayerProfileButtonClicked> profile(
    "MainScreenTopPanel.OnPlayerProfileButtonClicked");

// Counts the label up while it pulses. Each beat of the pulse takes `beat` seconds, and makes the label larger by the
// share `swell`.
static void CountUp(Text& label, int from, int to, float seconds, float beat = 0.1f, float swell = 0.11f) {
    static constexpr float delay = 0.5f;                                  // seconds
    const int beats = std::clamp(static_cast<int>(seconds * 10), 1, 20);  // ten for each second of the count
    Tween::KillAll(&label, Tween::ToTheEnd);                              // an earlier count jumps to its end
    Tween::Count(from, to, seconds,
                 [&label](std::int64_t value) { label.Value = ToMoneyFormat(static_cast<int>(value)); })
        .SetDelay(delay)
        .SetTarget(&label);
    constexpr int swings = 1;
    PunchScale(label.Owner(), {swell, swell, 0}, beat, swings).SetLoops(beats).SetDelay(delay).SetTarget(&label);
}

static void ShowAtOnce(Text& label, int amount) {
    Tween::KillAll(&label, Tween::ToTheEnd);
    label.Value = ToMoneyFormat(amount);
}

// The last digits of `gain` add a little to the time, so that the label doesn't always count for equally long.
float MainScreenTopPanel::CalculateCurrencyGainEffectTime(std::string_view curId, int gain) {
    if (curId == Gval::CURRENCY_SOFT) return 1.15f + 0.1f * static_cast<float>(std::clamp(gain % 100, 1, 10));
    if (curId == Gval::CURRENCY_HARD) return 0.6f + 0.1f * static_cast<float>(gain % 3);
    return 1;
}

// Lets icons of a currency fly to its label, from the place on the screen that the player has touched last. This shows
// him that he gets what he has just bought or claimed.
static void Burst(const Text& label, int amount) {
    const Object& icon = *label.Owner().Parent()->Find("Icon");
    constexpr int amountPerIcon = 60, mostIcons = 100;
    FlyIcons(icon.Get<Image>()->Sprite, std::clamp(amount / amountPerIcon, FewestIcons, mostIcons),
             Input::PointerPosition(), *icon.Get<Rect>());
    SoundManager::PlayUISound("UI_main_coins");
}

void MainScreenTopPanel::Initialize(StateMainScreen&) {
    UIUpdateManager& shown = UIUpdateManager::Instance();
    EventManager& events = shown.UpdateEvents();
    events.AddListener(this, &MainScreenTopPanel::OnCurrencyIncreased);
    events.AddListener(this, &MainScreenTopPanel::OnCurrencyDecreased);
    events.AddListener(this, &MainScreenTopPanel::OnCareerTrophiesUpdated);
    events.AddListener(this, &MainScreenTopPanel::OnExperienceUpdated);
    events.AddListener(this, &MainScreenTopPanel::OnTeamInformationUpdated);
    if (MainController* root = MainController::Instance())
        root->GlobalEventManager().AddListener(this, &MainScreenTopPanel::OnPlayerEdited);
    Refresh();
}

void MainScreenTopPanel::Refresh() {
    UIUpdateManager& shown = UIUpdateManager::Instance();
    ShowAtOnce(*inspSCValueText, shown.CurrentDisplayedSoftCurrency());
    ShowAtOnce(*inspHCValueText, shown.CurrentDisplayedHardCurrency());
    ShowAtOnce(*inspPlayerTrophiesText, shown.CurrentDisplayedTrophies());
    const PlayerExpData experience = shown.CurrentDisplayedExp();
    inspPlayerLVLText->Value = std::to_string(experience.Level);
    inspPlayerXPProgress->FillAmount = experience.LvlProgress;
    RefreshPlayer();
    ShowNextGoal();
}

// The next goal and its trophies: the next league when it is near, else the next cards of a car, else the career's next
// rank. Ranks come last because cars have ranks of the same names, and the player could confuse them.
static std::pair<std::string, int> GoalAhead() {
    static constexpr int near = 1200;  // trophies, won in about two days
    if (!PlayerData::Self) return {};
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    const RacingLeague* next = Leagues::NextToOpen(trophies);
    if (next && next->UnlockTrophyRequirement - trophies <= near) return {next->Name(), next->UnlockTrophyRequirement};
    auto [reward, needed] = CareerRewardFrom(trophies + 1, {RewardType::CardDrop});
    if (!reward) std::tie(reward, needed) = CareerRewardFrom(trophies + 1, {RewardType::RewardTrackUnlock});  // a rank
    if (!reward) return {};
    // For cards, the goal only says "New cards": the name of their car would promise the whole car.
    const bool bringsCards = reward->RewardType == RewardType::CardDrop;
    return {bringsCards ? Localization::Translate("Career/Path/Cards") : UIRewardItem::NameOf(*reward), needed};
}

// The goal stands below the player's number of trophies. While there is a goal, that number moves up to make room.
void MainScreenTopPanel::ShowNextGoal() {
    const auto [name, trophies] = GoalAhead();
    NextGoal->Value =
        name.empty() ? "" : name + " " + Localization::Translate("Career/League/At", ToMoneyFormat(trophies));
    inspPlayerTrophiesText->Owner().Get<Rect>()->Position.Y = name.empty() ? 0 : 9;
}

void MainScreenTopPanel::RefreshPlayer() {
    if (!PlayerData::Self) return;
    const PlayerProfile& profile = PlayerData::Self->Profile;
    const std::string name =
        profile.Name.empty() ? Localization::Translate("Menu/New Driver") : Text::EscapeLine(profile.Name);
    inspTeamNameText->Value = Text::EscapeLine(PlayerData::Self->TeamInfo.TeamName);
    inspPlayerNameText->Value = name + (profile.IsVIP ? TextIcons::Vip : "");
    inspPlayerAvatarImage->Sprite = MasterCatalog::SpriteCatalog().CurrentAvatar();
    inspPlayerFlagImage->Sprite = MasterCatalog::SpriteCatalog().CurrentFlag();
}

Text* MainScreenTopPanel::LabelOf(std::string_view currency) const {
    return currency == Gval::CURRENCY_SOFT   ? inspSCValueText.Get()
           : currency == Gval::CURRENCY_HARD ? inspHCValueText.Get()
                                             : nullptr;
}

bool MainScreenTopPanel::IsCounting() const {
    return std::ranges::any_of(std::array{inspSCValueText.Get(), inspHCValueText.Get(), inspPlayerTrophiesText.Get()},
                               [](const Text* label) { return !Tween::Of(label).empty(); });
}

void MainScreenTopPanel::OnCurrencyIncreased(const CurrencyIncreasedEvent& event) {
    Text* label = LabelOf(event.Id);
    if (!label) return;
    if (event.Explosion) Burst(*label, event.ChangedAmount);
    const float seconds = CalculateCurrencyGainEffectTime(event.Id, event.ChangedAmount);
    if (event.Id == Gval::CURRENCY_SOFT)
        return CountUp(*label, event.CurrentDisplayedAmount, event.NewTrueAmount, seconds);
    constexpr float gemBeat = 0.07f, gemSwell = 0.1f;
    CountUp(*label, event.CurrentDisplayedAmount, event.NewTrueAmount, seconds, gemBeat, gemSwell);
}

void MainScreenTopPanel::OnCurrencyDecreased(const CurrencyDecreasedEvent& event) {
    if (Text* label = LabelOf(event.Id)) ShowAtOnce(*label, event.NewTrueAmount);
}

void MainScreenTopPanel::OnCareerTrophiesUpdated(const CareerTrophyUpdateEvent& event) {
    ShowNextGoal();
    Text& label = *inspPlayerTrophiesText;
    if (event.NewTrueAmount < event.CurrentAmount) return ShowAtOnce(label, event.NewTrueAmount);
    CountUp(label, event.CurrentAmount, event.NewTrueAmount, 1);
}

void MainScreenTopPanel::OnExperienceUpdated(const ExperienceUpdateEvent& event) {
    _newestProgress = event.ProgressToNextLvl;
    const bool isLevelWaiting = _levelBeforeUpgrades != 0;
    if (!event.LeveledUp) {
        // Experience that comes while a new level waits is shown together with that level.
        if (!isLevelWaiting) ShowExperience(event);
        return;
    }
    // The player reaches a new level by upgrading a card. The new level waits until the card's page has shown what the
    // card has gained.
    static constexpr float UpgradeIsShownFor = 1.8f;  // seconds
    // Levels from several quick upgrades are shown together, as one step, after the last upgrade's wait.
    if (!isLevelWaiting) _levelBeforeUpgrades = event.PreviousLvl;
    _newestLevel = event.CurrentLvl;
    Tween::Wait(UpgradeIsShownFor).SetTarget(this).OnComplete([this, event = event]() mutable {
        const bool isLastUpgrade = event.CurrentLvl == _newestLevel;
        if (!isLastUpgrade) return;
        event.PreviousLvl = std::exchange(_levelBeforeUpgrades, 0);  // no level waits any more
        event.ProgressToNextLvl = _newestProgress;
        ShowExperience(event);
    });
}

void MainScreenTopPanel::ShowExperience(const ExperienceUpdateEvent& event) {
    inspPlayerLVLText->Value = std::to_string(event.CurrentLvl);
    Image& bar = *inspPlayerXPProgress;
    Tween::KillAll(&bar, Tween::ToTheEnd);
    if (!event.LeveledUp) {
        Fill(bar, event.ProgressToNextLvl, 0.5f);
        return;
    }
    bar.FillAmount = event.ProgressToNextLvl;  // set at once: an animated bar would run backwards
    if (!PopUpManager::Instance()) return;
    const auto content = std::make_shared<PopupLevelUpContent>();
    content->NewLvl = event.CurrentLvl;
    content->OldLvl = event.PreviousLvl;
    PopUpManager::Instance()->Show<PopupLevelUp>(content, PopupPriority::Next);
}

void MainScreenTopPanel::OnSettingsButtonClicked() { ShowPopupSettings(); }
void MainScreenTopPanel::OnPlayerProfileButtonClicked() { ShowPlayerInfo(); }

void MainScreenTopPanel::OnTeamInformationUpdated(const TeamInformationUpdateEvent& event) {
    inspTeamNameText->Value = Text::EscapeLine(event.TeamName);
}

void MainScreenTopPanel::OnPlayerEdited(const PlayerEditedEvent&) { RefreshPlayer(); }

}  // namespace vexa
