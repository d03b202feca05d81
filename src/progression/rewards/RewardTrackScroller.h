#pragma once

#include "player/record/RewardTracks.h"

namespace vexa {

// All steps of a reward track, in a row to scroll through. Stands beside a RecyclingList whose template is a
// UIRewardTrackItem.
class RewardTrackScroller : public Component {
public:
    std::function<void()> OnClaim;  // called when the player touches a step that he can claim

    // Scrolls to the last claimed step. But when the same track was shown before and no step was claimed since, the
    // list stays where the player has scrolled it.
    void Show(const MultipleRewardTrack& track);

    static void Describe(auto&) {}

private:
    MultipleRewardTrack _track;
};

}  // namespace vexa
