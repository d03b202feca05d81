#include "menu/days/DailyObjectivesController.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "core/widgets/UICollection.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "menu/career/StateRacePreview.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "menu/team/StateTeamView.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "progression/RewardClaims.h"
#include "progression/days/DailyObjectiveManager.h"
#include "progression/rewards/UIRewardItem.h"
#include "services/accounts/PopupServices.h"
#include "social/events/StateEventSelect.h"

namespace vexa {

using Page = DailyObjectivesController;
static const RegisterComponent<UIDailyObjectiveTrackItem> rowRegistered("UIDailyObjectiveTrackItem");
static const RegisterComponent<Page> registered("DailyObjectivesController");
static const RegisterCall<&Page::OnRewardClaimButtonClicked> claims("DailyObjectivesController.Claim");

// In this file, a track isn't a road, but the player's progress on one of the day's objectives. A track is claimable
// when the objective is reached, and completed when the player has taken the reward.

static DailyObjectives& Today() { return *PlayerData::Self->RewardTracks->DailyObjectives; }

// Today's tracks in the order of the list on the page. Those that can be claimed come first.
static auto TracksInOrder() {
    auto tracks = Today().Tracks;
    std::ranges::stable_partition(tracks, [](const auto& track) { return track->Claimable(); });
    return tracks;
}

void UIDailyObjectiveTrackItem::OnCreation(const DailyObjectiveRewardTrack& track, bool isChosen) {
    const float progress = track.ProgressData.ProgressAmount, needed = track.Asset->UnlockRequirement;
    inspProgressBar->ChangeBarColor(UIColorScheme::Orange);
    inspObjLabel->Value = track.Asset->ObjectiveDescription();
    Done->SetActive(track.Completed);
    Glow->SetActive(track.Claimable());
    Chosen->SetActive(isChosen);
    if (track.Completed)
        inspProgressBar->SetMaxedProgression(Localization::Translate("General/Terms/Claimed"));
    else if (track.Claimable())
        inspProgressBar->SetMaxedProgression(Localization::Translate("General/Buttons/Claim"));
    else
        inspProgressBar->SetProgressionInstant(Clamp01(progress / needed), static_cast<int>(progress),
                                               static_cast<int>(needed));
}

void Page::OnCreated() {
    inspObjectivesScroller->Bind = [this](Object& row, int index) {
        const auto tracks = TracksInOrder();
        if (static_cast<std::size_t>(index) >= tracks.size()) return;
        const Track track = tracks[static_cast<std::size_t>(index)];
        row.Name = "Objective " + track->Asset->DailyObjectiveTrackId();
        row.Get<UIDailyObjectiveTrackItem>()->OnCreation(*track, track == _currentSelection);
        row.Get<Button>()->Clicked.Replace([this, track] {
            _currentSelection = track;
            ShowSelection();
        });
    };
}

void Page::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    ChooseNext();
    Refresh();
    constexpr float atOnce = 0;
    ScrollToSelection(atOnce);
}

void Page::OnChildStateEnded(StateBase& childState) {
    StateMainScreenViewBase::OnChildStateEnded(childState);
    Refresh();
}

void Page::Refresh() {
    _dayEnds = Today().ResetTime();
    const auto& tracks = Today().Tracks;
    if (!std::ranges::count(tracks, _currentSelection)) ChooseNext();
    constexpr bool keepPosition = true;
    inspObjectivesScroller->Reset(static_cast<int>(tracks.size()), keepPosition);
    if (_currentSelection) ShowSelection();
    _mainScreen->ShowBadges();
}

// Chooses an objective that pays now, or else one that is still to do, or else the first.
void Page::ChooseNext() {
    const auto& tracks = Today().Tracks;
    auto next = std::ranges::find_if(tracks, [](const Track& track) { return track->Claimable(); });
    if (next == tracks.end()) next = std::ranges::find_if(tracks, [](const Track& track) { return !track->Completed; });
    if (next == tracks.end()) next = tracks.begin();
    _currentSelection = next == tracks.end() ? nullptr : *next;
}

void Page::UpdateState() {
    // The next day's objectives come at midnight, also while this page is open.
    const bool isNewDay = _dayEnds != Today().ResetTime();
    if (isNewDay) Refresh();
    // A wrong clock may have stored an end that lies days ahead. Then EndOfDay gives the next midnight instead.
    const std::int64_t midnight = TimeUtils::EndOfDay(_dayEnds);
    inspResetTimer->Value = TextIcons::Clock + TimeUtils::GetDuration(TimeUtils::RemainingTime(midnight));
}

void Page::ShowSelection() {
    const DailyObjectiveAsset& objective = *_currentSelection->Asset;
    inspObjectivesScroller->RefreshVisible();
    inspSelectedObjectiveName->Value = objective.ObjectiveDescription();
    inspUIRewardItemCollection->ClearAndDestroyCollectionItems();
    for (const RewardDataDTO& reward : RewardsOf(objective)) {
        auto& tile = Make<UIRewardItem>(inspUIRewardItem, &inspUIRewardItemCollection->Owner());
        tile.Fill(reward);
        inspUIRewardItemCollection->AddItem(tile);
    }
    ShowButton();
}

static const char* ButtonTextOf(const DailyObjectiveRewardTrack& track) {
    if (track.Completed) return "General/Terms/Claimed";
    return track.Claimable() ? "General/Buttons/Claim" : "General/Buttons/Continue";
}

// The button claims the reward of the chosen objective. Before the objective is reached, the button leads to the page
// where the player can work on it, or is hidden when there is no such page.
void Page::ShowButton() {
    const DailyObjectiveRewardTrack& track = *_currentSelection;
    LocalizedButton& button = *inspClaimButton;
    const bool leadsSomewhere = track.Asset->RedirectToState != RedirectToState::None;
    button.Owner().SetActive(track.Completed || track.Claimable() || leadsSomewhere);
    button.Interactable = !track.Completed;
    button.ChangeColor(track.Completed ? ButtonColorScheme::Confirm : ButtonColorScheme::Warning);  // green or orange
    button.SetLocalizedText(Localization::Translate(ButtonTextOf(track)));
    Tween::KillAll(&button.Owner());
    button.Owner().SetLocalScale(Vector3::One);
    constexpr int ForEver = -1;
    constexpr bool ThereAndBack = true;
    if (track.Claimable())
        Scale(button.Owner(), 1.1f, 0.3f)
            .SetEase(Ease::InOutSine)
            .SetLoops(ForEver, ThereAndBack)
            .SetTarget(&button.Owner());
}

void Page::OnRewardClaimButtonClicked() {
    if (!_currentSelection || _mainScreen->GetMenuController()->GetActiveState() != this) return;
    if (!_currentSelection->Claimable()) return RedirectToTaskStartingPoint(_currentSelection->Asset->RedirectToState);
    if (!ClaimObjective(*_currentSelection)) return;
    SoundManager::PlayUISound("UI_main_coins");
    if (DailyObjectiveManager::ClaimableCount() > 0) ChooseNext();  // else the claimed objective stays chosen
    Refresh();
    ScrollToSelection(0.3f);
}

void Page::ScrollToSelection(float seconds) {
    const auto tracks = TracksInOrder();
    const auto place = std::ranges::find(tracks, _currentSelection) - tracks.begin();
    constexpr float viewPart = 0.37f;  // where the row comes to stand: 0 is the view's top, 1 the view's bottom
    inspObjectivesScroller->SmoothScrollTo(static_cast<int>(place), seconds, viewPart);
}

void Page::RedirectToTaskStartingPoint(RedirectToState target) {
    MenuController& menu = *_mainScreen->GetMenuController();
    switch (target) {
        case RedirectToState::Shop:
            _mainScreen->OnPageChanged(StateMainScreen::ShopPage);
            break;
        case RedirectToState::Garage:
            _mainScreen->OnPageChanged(StateMainScreen::GaragePage);
            break;
        case RedirectToState::RaceView:
            _mainScreen->OnPageChanged(StateMainScreen::RacePage);
            break;
        case RedirectToState::RacePreview:
            _mainScreen->OnPageChanged(StateMainScreen::RacePage);
            StartCareerRace();
            break;
        case RedirectToState::EventSelect:
            _mainScreen->OnPageChanged(StateMainScreen::RacePage);
            menu.SetActiveState(World::Instance().FindFirst<StateEventSelect>(InactiveToo));
            break;
        case RedirectToState::TeamView:
            _mainScreen->GoToChildState<StateTeamView>();
            break;
        case RedirectToState::Settings:
            ShowServices();  // where the player logs in to an account
            break;
        default:
            break;
    }
}

}  // namespace vexa
