/*
 * Puts a marker at the end of each track segment while a track is built for editing. The markers
 * hang below the track's root, so the next build removes them with it.
 */
#include "track/build/SegmentIndicatorGenerator.h"

#include "track/build/Track.h"
#include "track/build/TrackHelpers.h"

namespace vexa {

void SegmentIndicatorGenerator::Execute(Track& track) {
    // CreateFor says what the track is being built for.
    if (CreateFor != ObjectMode::Edit || !SegmentIndicatorSource) return;
    for (const TrackSegment& segment : track.TrackSegments()) {
        Object& indicator = *Clone(*SegmentIndicatorSource, track.RootObject);
        indicator.SetActive(true);
        SnapToSegmentEnd(indicator, track, segment);
    }
}

static RegisterComponent<SegmentIndicatorGenerator> registered("SegmentIndicatorGenerator");

}  // namespace vexa
