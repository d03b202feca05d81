#include "track/display/TrackOutline.h"

#include <algorithm>

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"
#include "engine/ui/Painter.h"
#include "track/records/TrackCheck.h"

namespace vexa {

static RegisterComponent<TrackOutline> registered("TrackOutline");

static constexpr int Points = 120;

void TrackOutline::SetTrack(const TrackData& track) {
    Spline road;
    road.Closed = track.IsClosed;
    const std::vector<TrackSegment>& segments = track.TrackSegmentDatas;
    const bool hasHandles = IsSplineTrack(track);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const Vector3 at = segments[i].GridPosition;
        const Vector3 before = segments[(i + segments.size() - 1) % segments.size()].GridPosition;
        const Vector3 slope = (Vector3(segments[(i + 1) % segments.size()].GridPosition) - before) / 6;
        if (hasHandles)
            road.Add(at, segments[i].InVec, segments[i].OutVec);
        else
            road.Add(at, at - slope, at + slope);
    }
    road.ComputeLength();
    _length = road.Length();
    Bounds area;
    _course.clear();
    for (int i = 0; i <= Points; ++i) {
        const Vector3 at = road.At(static_cast<float>(i) / Points);
        area.Add(at);
        _course.push_back({at.X, at.Z});
    }
    const Vector3 center = area.Center(), size = area.Size();
    const float extent = std::max({size.X, size.Z, 1.0f});
    for (Vector2& point : _course) point = {(point.X - center.X) / extent, (point.Y - center.Z) / extent};
    Redraw();
}

void TrackOutline::Paint(Painter& painter, Vector2 size) {
    const float extent = std::min(size.X, size.Y) - Thickness;
    const Vector2 middle = Vector2{0.5f, 0.5f} * size - GetRect().PivotPoint() * size;
    for (std::size_t i = 0; i + 1 < _course.size(); ++i) {
        const Vector2 from = middle + _course[i] * extent, to = middle + _course[i + 1] * extent;
        const Vector2 way = Normalized(to - from) * (Thickness / 2);
        const Vector2 side{-way.Y, way.X};
        // A little longer than the piece, so that bends close.
        const Vector2 start = from - way * 0.5f, end = to + way * 0.5f;
        painter.AddPlain(start, end).Corners = {start - side, start + side, end + side, end - side};
    }
}

}  // namespace vexa
