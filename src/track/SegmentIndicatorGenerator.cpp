/*
 * Clones one source object for each track segment and snaps the clone to that segment's end, but
 * only in builds for the editor and when a source is set.
 */
#include "track/SegmentIndicatorGenerator.h"

#include "track/Track.h"
#include "track/TrackHelpers.h"

namespace vexa {

void SegmentIndicatorGenerator::Execute(Track& track) {
    if (CreateFor != ObjectMode::Edit || !SegmentIndicatorSource) return;
    for (const TrackSegment& segment : track.TrackSegments()) {
        Object& indicator = *Clone(*SegmentIndicatorSource, track.RootObject);
        indicator.SetActive(true);
        SnapToSegmentEnd(indicator, track, segment);
    }
}

static RegisterComponent<SegmentIndicatorGenerator> registered("SegmentIndicatorGenerator");

}  // namespace vexa
