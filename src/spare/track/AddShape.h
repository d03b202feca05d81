#pragma once

#include "track/road/TrackPathGenerator2.h"

namespace vexa {

// Lets a free curve run through a segment of the grid, from border to border.
void AddShape(const TrackPathGenerator2& grid, Spline& spline, const TrackSegment& segment);

}  // namespace vexa
