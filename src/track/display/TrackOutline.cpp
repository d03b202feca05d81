#include "track/display/TrackOutline.h"

#include <algorithm>

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"
#include "engine/ui/Painter.h"
#include "track/build/TrackCheck.h"

namespace vexa {

static RegisterComponent<TrackOutline> registered("TrackOutline");

static constexpr int Points = 120;

static Spline DrawnCourse(const TrackData& track) {
    Spline road;
    road.Closed = track.IsClosed;
    for (const TrackSegment& segment : track.TrackSegmentDatas)
        road.Add(segment.GridPosition, segment.InVec, segment.OutVec);
    road.ComputeLength();
    return road;
}

// Cells are crossed in a bow, from one border to the next.
static Spline GridCourse(const TrackData& track) {
    constexpr float Bow = 0.55f;  // length of a handle, as a share of the way to the cell's middle
    Spline road;
    road.Closed = track.IsClosed;
    const std::vector<TrackSegment>& cells = track.TrackSegmentDatas;
    for (std::size_t i = 0; i + (track.IsClosed ? 0 : 1) < cells.size(); ++i) {
        const Vector3 here = cells[i].GridPosition, next = cells[(i + 1) % cells.size()].GridPosition;
        const Vector3 border = (here + next) / 2;
        road.Add(border, Lerp(border, here, Bow), Lerp(border, next, Bow));
    }
    road.ComputeLength();
    return road;
}

void TrackOutline::SetTrack(const TrackData& track) {
    const Spline road = IsSplineTrack(track) ? DrawnCourse(track) : GridCourse(track);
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
