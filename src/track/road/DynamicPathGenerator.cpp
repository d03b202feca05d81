#include "track/road/DynamicPathGenerator.h"

#include "track/build/TrackCheck.h"
#include "track/land/RoadMap.h"
#include "track/road/TrackLoftGenerator.h"
#include "track/road/TrackPathGenerator2.h"

namespace vexa {

void DynamicPathGenerator::Execute(Track& track) {
    // Grid tracks have their own path step in the same theme.
    if (!IsSplineTrack(track.Data)) return;
    SplineShape& shape = Object::Create("Track Path", track.RootObject).Add<SplineShape>();
    Spline& center = TrackPathGenerator2::AddSpline(shape, track.Closed());
    auto& segments = track.TrackSegments();
    TrackPathGenerator2::SetPrevAndNextReferences(segments, track.Closed());
    TrackPathGenerator2::UpdateDirections(segments);
    TrackPathGenerator2::CreateKnots(track);
    for (const TrackSegment& segment : segments)
        center.Add(segment.GridPosition, segment.InVec, segment.OutVec, segment.EndTwist());

    center.ComputeLength();
    constexpr bool Centred = true;  // each side line lies half of Offset from the centre line
    Spline right = center.Outline(Offset, Centred), left = center.Outline(-Offset, Centred);
    shape.Splines.push_back(std::move(right));
    shape.Splines.push_back(std::move(left));
    track.TrackPath = &shape;
    // BridgesOf finds a segment's place by its knot, and FlattenSpline replaces the knots. So the bridges come first.
    const std::vector<Vector2> bridges = BridgesOf(track);
    if (FlattenSplines)
        for (Spline& spline : shape.Splines) FlattenSpline(spline);

    constexpr float FromStart = 0, WholeLength = 1;
    if (LoftSource) TrackLoftGenerator::LoftRoad(track, *LoftSource, FromStart, WholeLength, bridges);
}

std::vector<Vector3> DynamicPathGenerator::GetPoints(const Spline& spline) const {
    std::vector<Vector3> points;
    const float step = FlattenStep / std::max(spline.Length(), 1e-3f);
    for (int i = 0; static_cast<float>(i) * step < 1; ++i) points.push_back(spline.At(static_cast<float>(i) * step));
    return points;
}

// Gives the curve new knots at even distances. The heights stay, but the new knots have no twist: the road no longer
// leans in its bends.
void DynamicPathGenerator::FlattenSpline(Spline& spline) const {
    const std::vector<Vector3> points = GetPoints(spline);
    spline.Knots.clear();
    // Three points in a row make one knot: it lies at the middle point, and its handles end at the other two.
    for (std::size_t i = 1; i + 1 < points.size(); i += 3) spline.Add(points[i], points[i - 1], points[i + 1]);
    spline.ComputeLength();
}

static RegisterComponent<DynamicPathGenerator> registered("DynamicPathGenerator");

}  // namespace vexa
