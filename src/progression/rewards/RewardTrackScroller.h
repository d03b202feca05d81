#pragma once

#include "player/record/RewardTracks.h"

namespace vexa {

// All steps of a reward track, in a row to scroll through. Stands beside a RecyclingList whose template is a
// UIRewardTrackItem.
class RewardTrackScroller : public Component {
public:
    std::function<void()> OnClaim;  // the one step that can be claimed was touched

    // Opens at the last claimed step. Shown again, the same track stays where it was scrolled to, until a step is
    // claimed.
    void Show(const MultipleRewardTrack& track);

    static void Describe(auto&) {}

private:
    MultipleRewardTrack _track;
};

}  // namespace vexa
