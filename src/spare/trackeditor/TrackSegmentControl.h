#pragma once

#include "track/build/Track.h"

namespace vexa {

// Keeps its object on one segment of the road, also when the segment moves.
class TrackSegmentControl : public Component {
public:
    void Initialize(Track& track, std::string segmentId);
    void OnFrame() override;

private:
    Ref<Track> _track;
    std::string _segmentId;
};

}  // namespace vexa
