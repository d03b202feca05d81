#pragma once

#include "player/record/RewardTracks.h"

namespace vexa {

// All steps of a reward track, in a row to scroll through. Stands beside a RecyclingList whose template is a
// UIRewardTrackItem.
class RewardTrackScroller : public Component {
public:
    std::function<void()> OnClaim;  // the one step that can be claimed was touched

    // Opens where the player stands; when the same track is shown again, it stays where it was scrolled to.
    void Show(const MultipleRewardTrack& track);

    static void Describe(auto&) {}

private:
    MultipleRewardTrack _track;
};

}  // namespace vexa
