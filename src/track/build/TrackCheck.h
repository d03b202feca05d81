#pragma once

#include "gamedata/tracks/TrackData.h"
#include "track/build/GeneratorBase.h"

namespace vexa {

// Mends a record before it is built (repeated points, broken numbers, missing handles) and logs each change. False,
// with the reason in the log, for a record that can't become a track. With ObjectMode::Edit the road may be unfinished.
bool CheckTrackData(TrackData& track, ObjectMode mode);
// True for a track drawn as a spline: at least one of its segments has handles. Grid tracks have none.
bool IsSplineTrack(const TrackData& track);

}  // namespace vexa
