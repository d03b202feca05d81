#include "menu/ViewRewards.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/MenuController.h"
#include "menu/StateMainScreen.h"
#include "menu/UIRewardTrackItem.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "progression/RewardClaims.h"
#include "store/crates/StateLootModule.h"

namespace vexa {

static const RegisterComponent<ViewRewards> registered("ViewRewards");
using Status = UIRewardTrackItem::Status;

int ViewRewards::ClaimableCount() {
    if (!PlayerData::Self->RewardTracks) return 0;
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
    ShowCareer();
    ShowObjectives();
    _mainScreen->ShowBadges();
}

Routine ViewRewards::CountDown() {
    const auto objectives = PlayerData::Self->RewardTracks->DailyObjectives;
    std::int64_t shown = objectives->ResetTime();
    while (CanvasEnabled()) {
        if (std::exchange(shown, objectives->ResetTime()) != objectives->ResetTime()) Refresh();
        ResetTimer->Value = TimeUtils::GetTimeHHMMSS(std::max(TimeUtils::RemainingTime(shown), 0.0));
        co_await Seconds(1);
    }
}

void ViewRewards::ShowCareer() {
    const CareerRewardTrack& track = GetCareerTrack();
    const int next = track.ProgressData.ClaimedRewardIndex + 1;
    const auto items = CareerSteps->GetAllInChildren<UIRewardTrackItem>(true);
    const int count = static_cast<int>(std::min(track.TrackRewards.size(), track.Config.UnlockRequirements.size()));
    // One step that is done stays in sight.
    const int first = std::clamp(next - 1, 0, std::max(0, count - static_cast<int>(items.size())));
    for (int i = 0; i < static_cast<int>(items.size()); ++i) {
        UIRewardTrackItem& item = *items[static_cast<std::size_t>(i)];
        const int step = first + i;
        item.Owner().SetActive(step < count);
        if (step >= count) continue;
        const auto index = static_cast<std::size_t>(step);
        const RewardDataDTO& reward = track.TrackRewards[index];
        const auto needed = static_cast<float>(track.Config.UnlockRequirements[index]);
        item.Show("", MasterCatalog::GetRewardIcon(reward.Id, reward.RewardType), reward.Amount,
                  step < next               ? Status::Claimed
                  : track.IsClaimable(step) ? Status::Claimable
                                            : Status::InProgress);
        item.ShowProgress(track.ProgressData.ProgressAmount, needed);
        item.OnClaim = [this] { ClaimCareerStep(); };
    }
}

void ViewRewards::ClaimCareerStep() {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() != this) return;
    const auto reward = TakeCareerStep();
    if (!reward) return;
    menu.SetActiveState(menu.LootModule);
    menu.LootModule->InitializeState(*reward, Constants::RESOURCE_ITEM_TYPE_CAREERPATH);
}

void ViewRewards::ShowObjectives() {
    const auto& tracks = PlayerData::Self->RewardTracks->DailyObjectives->Tracks;
    const auto items = Objectives->GetAllInChildren<UIRewardTrackItem>(true);
    for (std::size_t i = 0; i < items.size(); ++i) {
        UIRewardTrackItem& item = *items[i];
        item.Owner().SetActive(i < tracks.size());
        if (i >= tracks.size()) continue;
        const DailyObjectiveRewardTrack& track = *tracks[i];
        const std::vector<RewardDataDTO> rewards = RewardsOf(*track.Asset);
        if (rewards.empty()) continue;
        const RewardDataDTO& first = rewards.front();
        item.Show(track.Asset->ObjectiveDescription(), MasterCatalog::GetRewardIcon(first.Id, first.RewardType),
                  first.Amount,
                  track.Completed     ? Status::Claimed
                  : track.Claimable() ? Status::Claimable
                                      : Status::InProgress);
        item.ShowProgress(track.ProgressData.ProgressAmount, track.Asset->UnlockRequirement);
        item.OnClaim = [this, held = tracks[i]] { Claim(*held); };
    }
}

void ViewRewards::Claim(DailyObjectiveRewardTrack& objective) {
    if (!ClaimObjective(objective)) return;
    SoundManager::PlayUISound("UI_main_coins");
    Refresh();
}

}  // namespace vexa
