#pragma once

#include <vector>

#include "track/build/Track.h"

namespace vexa {

// The way round a closed road that bends least: from the outside of a bend to its inside and out again.
class RacingLine {
public:
    // It stays within so many metres of the middle.
    RacingLine(const engine::Spline& center, float room);
    // From now on it takes the roads beside the main one, and flies where there is nothing between them.
    void TakeSideRoads(const engine::Spline& center, const std::vector<Track::SideRoad>& roads);
    // Metres to the right of the middle, by the fraction of the road.
    float AsideAt(float fraction) const;

private:
    std::vector<float> _aside;
};

}  // namespace vexa
