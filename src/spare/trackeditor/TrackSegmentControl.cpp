/*
 * Looks up a road segment by its id in each frame and moves the object there; without a track or a
 * matching segment, the object stays put.
 */
#include "spare/trackeditor/TrackSegmentControl.h"

namespace vexa {

static const RegisterComponent<TrackSegmentControl> registered("TrackSegmentControl");

void TrackSegmentControl::Initialize(Track& track, std::string segmentId) {
    _track = &track;
    _segmentId = std::move(segmentId);
    OnFrame();
}

void TrackSegmentControl::OnFrame() {
    const TrackSegment* segment = _track ? _track->GetTrackSegmentById(_segmentId) : nullptr;
    if (segment) Owner().SetPosition(segment->GridPosition);  // in metres, not in cells
}

}  // namespace vexa
