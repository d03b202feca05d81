#include "spare/trackeditor/TrackSegmentControl.h"

namespace vexa {

static const RegisterComponent<TrackSegmentControl> registered("TrackSegmentControl");

void TrackSegmentControl::Initialize(Track& track, std::string segmentId) {
    _track = &track;
    TrackSegment = std::move(segmentId);
    OnFrame();
}

void TrackSegmentControl::OnFrame() {
    const vexa::TrackSegment* segment = _track ? _track->GetTrackSegmentById(TrackSegment) : nullptr;
    if (segment) Owner().SetPosition(segment->GridPosition);
}

}  // namespace vexa
