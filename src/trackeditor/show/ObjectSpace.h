#pragma once

#include <string>
#include <vector>

#include "track/build/Track.h"

namespace vexa {

enum class AreaType { Allowed, Blocked };

// A stretch of a road. It starts and ends at fractions of the road's length.
struct SplineArea {
    AreaType Type = AreaType::Allowed;
    float StartAt = 0, EndAt = 0;
    std::string Info;  // why it is blocked; not shown yet
};

// Tells where on the road `forObject` may stand: on level ground, and away from objects that need a stretch of road for
// themselves.
std::vector<SplineArea> CreateAreas(const Track& track, const ObjectOnTrack& forObject);
// `alpha` is a fraction of the road's length.
bool IsPositionOkAtAlpha(const std::vector<SplineArea>& areas, float alpha);

}  // namespace vexa
