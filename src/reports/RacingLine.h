#pragma once

#include <vector>

#include "track/build/Track.h"

namespace vexa {

// The way round a closed road that bends least: from the outside of a bend to its inside and out again.
class RacingLine {
public:
    // The line stays within `room` metres of the middle.
    RacingLine(const engine::Spline& center, float room);
    // Leads the line over the side roads wherever there are any. From the end of one side road it leads directly to the
    // start of the next, because a car may jump over the gap between them.
    void TakeSideRoads(const engine::Spline& center, const std::vector<Track::SideRoad>& roads);
    // How many metres the line runs to the right of the road's middle. `fraction` is the place on the road: 0 at its
    // start, 1 when it has come round.
    float AsideAt(float fraction) const;

private:
    std::vector<float> _aside;  // metres to the right of the middle, at points that are evenly spread over the road
};

}  // namespace vexa
