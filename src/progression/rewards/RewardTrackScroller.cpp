/*
 * Shows the steps of a reward track as rows of a recycling list. Show keeps a copy of the track,
 * from which Bind fills the rows, and then either refreshes the visible rows or lays the list out
 * anew.
 */
#include "progression/rewards/RewardTrackScroller.h"

#include <algorithm>

#include "engine/ui/RecyclingList.h"
#include "progression/rewards/UIRewardTrackItem.h"

namespace vexa {

static const RegisterComponent<RewardTrackScroller> registered("RewardTrackScroller");

void RewardTrackScroller::Show(const MultipleRewardTrack& track) {
    auto& list = *Owner().Get<RecyclingList>();
    list.Bind = [this](Object& row, int step) {
        auto& item = *row.Get<UIRewardTrackItem>();
        item.ShowStep(_track, step);
        item.OnClaim = [this] {
            if (OnClaim) OnClaim();
        };
    };
    // Compares with the track shown before, so this must stand above the assignment to _track.
    const bool isSame = list.Count() > 0 && track.ProgressData.Id == _track.ProgressData.Id &&
                        track.ProgressData.ClaimedRewardIndex == _track.ProgressData.ClaimedRewardIndex;
    _track = track;
    if (isSame) return list.RefreshVisible();
    list.Reset(static_cast<int>(std::min(track.TrackRewards.size(), track.Config.UnlockRequirements.size())));
    // The last claimed step stays in sight, near the view's start.
    constexpr float NearStart = 0.04f;  // of the view's length
    const int lastStep = std::max(0, list.Count() - 1);
    // An index below 0, with nothing claimed yet, becomes step 0.
    list.ScrollTo(std::clamp(track.ProgressData.ClaimedRewardIndex, 0, lastStep), NearStart);
}

}  // namespace vexa
