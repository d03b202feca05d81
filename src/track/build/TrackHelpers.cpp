/*
 * Measures directions, samples splines and places objects on the road. The segment functions pass
 * a knot's position to SnapToPath, which finds the nearest point of the track's centre line and
 * turns the object along it.
 */
#include "track/build/TrackHelpers.h"

#include <stdexcept>

namespace vexa {

float AngleToInRad(Vector3 a, Vector3 b) { return std::atan2(b.Z - a.Z, b.X - a.X); }
float AngleToInDeg(Vector3 a, Vector3 b) { return AngleToInRad(a, b) * RadiansToDegrees; }

std::vector<Vector3> ToVectors(const Spline& spline, float stepLength) {
    std::vector<Vector3> points;
    // With a step of zero, the loop below would never reach the spline's end.
    if (stepLength <= 0 || spline.Length() <= 0) return points;
    // Multiplying the index, rather than adding up steps, keeps rounding errors from growing. A
    // spline of 10 metres with steps of 4 gives points at 0, 4 and 8 metres.
    for (int i = 0; static_cast<float>(i) * stepLength < spline.Length(); ++i)
        points.push_back(spline.At(static_cast<float>(i) * stepLength / spline.Length()));
    return points;
}

std::vector<Vector3> ToVectors(const SplineShape& shape, float stepLength) {
    if (!shape.Splines.empty()) return ToVectors(shape.Splines.front(), stepLength);
    LogError("No splines in shape");
    throw std::invalid_argument("No splines in shape");
}

void SnapToPath(Object& object, const Track& track, Vector3 position) {
    const Spline* center = track.CenterLine();
    // While no road is built, the object keeps its place.
    if (!center || center->Knots.empty()) return;
    constexpr int Refinements = 5;  // one more than usual, because the object stays at the place that is found
    const SplinePoint found = center->Nearest(position, Refinements);
    object.SetPlace(found.Position, Quaternion::LookRotation(found.Ahead - found.Position));
}

void SnapToSegmentStart(Object& object, const Track& track, const TrackSegment& segment) {
    if (segment.StartKnot) SnapToPath(object, track, segment.StartKnot->Position);
}

void SnapToSegmentEnd(Object& object, const Track& track, const TrackSegment& segment) {
    if (segment.EndKnot) SnapToPath(object, track, segment.EndKnot->Position);
}

}  // namespace vexa
