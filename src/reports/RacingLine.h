#pragma once

#include <vector>

#include "engine/shapes/Spline.h"

namespace vexa {

// The way round a closed road that bends least: from the outside of a bend to its inside and out again.
class RacingLine {
public:
    // It stays within so many metres of the middle.
    RacingLine(const engine::Spline& center, float room);
    // Metres to the right of the middle, by the fraction of the road.
    float AsideAt(float fraction) const;

private:
    std::vector<float> _aside;
};

}  // namespace vexa
