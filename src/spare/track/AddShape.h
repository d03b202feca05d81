#pragma once

#include "track/road/TrackPathGenerator2.h"

namespace vexa {

// Places the knots of a segment of the grid so that a curve runs through it from border to border, and appends them to
// the spline.
void AddShape(const TrackPathGenerator2& grid, Spline& spline, const TrackSegment& segment);

}  // namespace vexa
