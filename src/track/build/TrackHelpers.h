#pragma once

#include <vector>

#include "track/build/Track.h"

namespace vexa {

// The direction from a to b, seen from above: 0 along x, a quarter turn along z.
float AngleToInRad(Vector3 a, Vector3 b);
float AngleToInDeg(Vector3 a, Vector3 b);
// Points along the spline, `stepLength` metres apart; its end is left out.
std::vector<Vector3> ToVectors(const Spline& spline, float stepLength);
std::vector<Vector3> ToVectors(const SplineShape& shape, float stepLength);  // along its first spline

// Moves the object to the point of the road that is nearest to `position`, and lets it look along the road.
void SnapToPath(Object& object, const Track& track, Vector3 position);
void SnapToSegmentStart(Object& object, const Track& track, const TrackSegment& segment);
void SnapToSegmentEnd(Object& object, const Track& track, const TrackSegment& segment);

}  // namespace vexa
