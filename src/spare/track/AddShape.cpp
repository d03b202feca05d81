#include "spare/track/AddShape.h"

namespace vexa {

static void AppendOnce(Spline& spline, const std::shared_ptr<Knot>& knot) {
    if (!spline.Has(knot)) spline.Knots.push_back(knot);
}

void AddShape(const TrackPathGenerator2& grid, Spline& spline, const TrackSegment& segment) {
    const Vector3 center = segment.GridPosition;
    // `from` and `to` lead from the middle of the segment's square to the borders where the road comes in and goes out.
    // The handles of both knots point back to the middle.
    const Vector3 from = grid.GetKnotPosition(segment.FromDirection), to = grid.GetKnotPosition(segment.ToDirection);
    segment.StartKnot->Position = center + from;
    segment.StartKnot->OutHandle = center + from - from * grid.TanFac;
    segment.EndKnot->Position = center + to;
    segment.EndKnot->InHandle = center + to - to * grid.TanFac;
    // Lets developers see how the road bends: 180 degrees is straight.
    Log("Addshape Angle " + std::to_string(Angle(from, to)));
    AppendOnce(spline, segment.StartKnot);
    AppendOnce(spline, segment.EndKnot);
}

}  // namespace vexa
