#pragma once

#include "track/build/Track.h"

namespace vexa {

// Metres between the kerbs: as themes draw their roads, and with just enough room for two cars.
inline constexpr float UsualRoadWidth = 14, NarrowestRoad = 9;

// Metres by which each side of the track's road lies nearer to its middle than the theme says.
inline float RoadInset(const Track& track) { return (UsualRoadWidth - track.RoadWidth) / 2; }

}  // namespace vexa
