/*
 * Shows the career's steps and the day's objectives, and lets the player claim them. Refresh
 * redraws both along with the menu's badges. It runs when the page opens, when a child page ends,
 * after a claim and when the countdown sees a new reset time.
 */
#include "menu/ViewRewards.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "core/values/TimeUtils.h"
#include "engine/ui/text/Text.h"
#include "menu/MenuController.h"
#include "menu/StateMainScreen.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "progression/RewardClaims.h"
#include "progression/rewards/RewardTrackScroller.h"
#include "progression/rewards/UIRewardTrackItem.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

static const RegisterComponent<ViewRewards> registered("ViewRewards");

int ViewRewards::ClaimableCount() {
    if (!PlayerData::Self->RewardTracks) return 0;
    // The career adds one at most, because only the step after the last claimed one is tested:
    // with ClaimedRewardIndex at 3, that is step 4.
    CareerRewardTrack& career = GetCareerTrack();
    return PlayerData::Self->RewardTracks->DailyObjectives->CompletedObjectivesCount() +
           (career.IsClaimable(career.ProgressData.ClaimedRewardIndex + 1) ? 1 : 0);
}

void ViewRewards::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
    Start(CountDown());
}

void ViewRewards::OnChildStateEnded(StateBase& childState) {
    StateMainScreenViewBase::OnChildStateEnded(childState);
    Refresh();
}

void ViewRewards::Refresh() {
    CareerSteps->OnClaim = [this] { ClaimCareerStep(); };
    CareerSteps->Show(GetCareerTrack());
    ShowObjectives();
    _mainScreen->ShowBadges();
}

Routine ViewRewards::CountDown() {
    const auto objectives = PlayerData::Self->RewardTracks->DailyObjectives;
    std::int64_t shown = objectives->ResetTime();
    while (CanvasEnabled()) {
        // The exchange stores the new reset time and returns the old one. If 1000 was shown and
        // the time is now 2000, they differ, and the page is drawn anew for the new objectives.
        if (std::exchange(shown, objectives->ResetTime()) != objectives->ResetTime()) Refresh();
        ResetTimer->Value = TimeUtils::GetTimeHHMMSS(std::max(TimeUtils::RemainingTime(shown), 0.0));
        co_await Seconds(1);
    }
}

void ViewRewards::ClaimCareerStep() {
    // A touch counts only while this page is the active one, so a page opened on top of it blocks
    // further claims.
    if (_mainScreen->GetMenuController()->GetActiveState() != this) return;
    if (const auto reward = TakeCareerStep())
        ShowRewards({*reward}, Constants::RESOURCE_ITEM_TYPE_CAREERPATH, [this] { Refresh(); });
}

void ViewRewards::ShowObjectives() {
    const auto& tracks = PlayerData::Self->RewardTracks->DailyObjectives->Tracks;
    const auto items = Objectives->GetAllInChildren<UIRewardTrackItem>(true);
    for (std::size_t i = 0; i < items.size(); ++i) {
        UIRewardTrackItem& item = *items[i];
        // The number of items is fixed by the page: with 5 items and 3 tracks, the last 2 are
        // hidden.
        item.Owner().SetActive(i < tracks.size());
        if (i >= tracks.size()) continue;
        const DailyObjectiveRewardTrack& track = *tracks[i];
        const std::vector<RewardDataDTO> rewards = RewardsOf(*track.Asset);
        if (rewards.empty()) continue;
        // Completed is tested first, so it wins over Claimable.
        item.Show(track.Asset->ObjectiveDescription(), rewards.front(),
                  track.Completed     ? ClaimStatus::Claimed
                  : track.Claimable() ? ClaimStatus::Claimable
                                      : ClaimStatus::None);
        item.ShowProgress(track.ProgressData.ProgressAmount, track.Asset->UnlockRequirement);
        item.OnClaim = [this, held = tracks[i]] { Claim(*held); };
    }
}

void ViewRewards::Claim(DailyObjectiveRewardTrack& objective) {
    // A claim that fails changes nothing on the page and makes no sound.
    if (!ClaimObjective(objective)) return;
    SoundManager::PlayUISound("UI_main_coins");
    Refresh();
}

}  // namespace vexa
