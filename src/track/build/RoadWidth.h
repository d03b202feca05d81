#pragma once

#include "track/build/Track.h"

namespace vexa {

// Metres between the kerbs.
inline constexpr float UsualRoadWidth = 14;  // themes draw their roads with this width
inline constexpr float NarrowestRoad = 9;    // just enough room for two cars

// A track's road may be narrower than its theme draws roads. Then each kerb lies this many metres nearer to the middle
// of the road.
inline float RoadInset(const Track& track) { return (UsualRoadWidth - track.RoadWidth) / 2; }

}  // namespace vexa
