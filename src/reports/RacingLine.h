#pragma once

#include <vector>

#include "track/build/Track.h"

namespace vexa {

// The way round a closed road that bends least: from the outside of a bend to its inside and out again.
class RacingLine {
public:
    // The line stays within `room` metres of the middle.
    RacingLine(const engine::Spline& center, float room);
    // Leads the line over the side roads wherever there are any, and straight across the gaps between them.
    void TakeSideRoads(const engine::Spline& center, const std::vector<Track::SideRoad>& roads);
    // Metres to the right of the middle, by the fraction of the road.
    float AsideAt(float fraction) const;

private:
    std::vector<float> _aside;  // metres to the right of the middle, at points that are evenly spread over the road
};

}  // namespace vexa
