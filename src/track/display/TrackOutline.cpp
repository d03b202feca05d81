#include "track/display/TrackOutline.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <span>

#include "core/UseEngine.h"
#include "engine/base/Palette.h"
#include "engine/ui/Painter.h"
#include "track/build/TrackCheck.h"

namespace vexa {

static RegisterComponent<TrackOutline> registered("TrackOutline");

static constexpr int Stretches = 240;  // the drawn line consists of so many straight stretches

static Spline FreeCourse(const TrackData& track) {
    Spline road;
    road.Closed = track.IsClosed;
    for (const TrackSegment& segment : track.TrackSegmentDatas)
        road.Add(segment.GridPosition, segment.InVec, segment.OutVec);
    road.ComputeLength();
    return road;
}

// The road crosses each cell of the grid in a curve, from the middle of one side to the middle of another.
static Spline GridCourse(const TrackData& track) {
    constexpr float Bow = 0.55f;  // length of a handle, as a share of the way to the cell's middle
    Spline road;
    road.Closed = track.IsClosed;
    const std::vector<TrackSegment>& cells = track.TrackSegmentDatas;
    const std::size_t cellsWithoutExit = track.IsClosed ? 0 : 1;  // an open road ends in its last cell
    for (std::size_t i = 0; i + cellsWithoutExit < cells.size(); ++i) {
        const Vector3 here = cells[i].GridPosition, next = cells[(i + 1) % cells.size()].GridPosition;
        const Vector3 border = (here + next) / 2;
        road.Add(border, Lerp(border, here, Bow), Lerp(border, next, Bow));
    }
    road.ComputeLength();
    return road;
}

void TrackOutline::SetTrack(const TrackData& track) {
    const Spline road = IsSplineTrack(track) ? FreeCourse(track) : GridCourse(track);
    _length = road.Length();
    std::vector<Vector3> places;  // in metres
    Bounds area;
    for (int i = 0; i <= Stretches; ++i) {
        places.push_back(road.At(static_cast<float>(i) / Stretches));
        area.Add(places.back());
    }
    const Vector3 center = area.Center(), size = area.Size();
    const float extent = std::max({size.X, size.Z, 1.0f});
    _course.clear();
    for (const Vector3 at : places) _course.push_back({{(at.X - center.X) / extent, (center.Z - at.Z) / extent}, at.Y});
    PlaceStart(track);
    FindCrossings();
    // The road may fork: between these two points, a second way runs beside it.
    _otherWayFrom = PointAt(GetProperty(track, "otherWayFrom", 0.0f));
    _otherWayTo = std::max(_otherWayFrom, PointAt(GetProperty(track, "otherWayTo", 0.0f)));
    _otherWayAside = GetProperty(track, "otherWayAside", 0.0f) / extent;
    _drawing.reset();
    Redraw();
}

std::size_t TrackOutline::PointAt(float metres) const {
    return static_cast<std::size_t>(std::lround(std::clamp(metres / std::max(_length, 1.0f), 0.0f, 1.0f) * Stretches));
}

void TrackOutline::PlaceStart(const TrackData& track) {
    _start = 0;
    // The cars start at the goal.
    const auto goal = std::ranges::find_if(track.TrackObjects, &ObjectOnTrackData::IsGoal);
    if (goal != track.TrackObjects.end()) _start = PointAt(GetProperty(*goal, "positionDistance", 0.0f));
}

// Finds the places where one stretch of the road passes above another. There, the nearest point of each stretch is
// moved to the crossing, so that both lie exactly above each other.
void TrackOutline::FindCrossings() {
    constexpr float Bridge = 2;  // metres: the upper road is at least this much higher than the lower one
    _crossings.clear();
    for (std::size_t i = 0; i + 1 < _course.size(); ++i)
        for (std::size_t j = i + 2; j + 1 < _course.size(); ++j) {
            const Point &a = _course[i], &b = _course[j];
            if (std::abs(a.Height - b.Height) < Bridge) continue;
            const Vector2 wayA = _course[i + 1].At - a.At, wayB = _course[j + 1].At - b.At, fromAToB = b.At - a.At;
            const float across = wayA.X * wayB.Y - wayA.Y * wayB.X;
            const bool areParallel = std::abs(across) < 1e-9f;
            if (areParallel) continue;
            // The lines through both stretches meet where a + wayA * shareA is b + wayB * shareB. The stretches
            // themselves reach only from share 0 to share 1.
            const float shareA = (fromAToB.X * wayB.Y - fromAToB.Y * wayB.X) / across;
            const float shareB = (fromAToB.X * wayA.Y - fromAToB.Y * wayA.X) / across;
            if (shareA < 0 || shareA > 1 || shareB < 0 || shareB > 1) continue;
            const std::size_t nearestOfA = shareA > 0.5f ? i + 1 : i, nearestOfB = shareB > 0.5f ? j + 1 : j;
            _crossings.push_back({nearestOfA, nearestOfB, a.Height < b.Height});
            const Vector2 meeting = a.At + wayA * shareA;
            _course[nearestOfA].At = _course[nearestOfB].At = meeting;
        }
}

// A loop narrower than a few line widths is drawn larger, from its crossing outwards.
TrackOutline::Line TrackOutline::DrawnCourse(float squareSide) const {
    constexpr float SmallestLoop = 4;  // line widths from a loop's crossing to its farthest point
    Line course;
    for (const Point& point : _course) course.push_back((point.At + Vector2{0.5f, 0.5f}) * squareSide);
    for (const Crossing& crossing : _crossings) {
        const Vector2 start = course[crossing.First];  // the loop also ends here
        const std::span loop(course.begin() + crossing.First, course.begin() + crossing.Second);
        float reach = 0;
        for (const Vector2 point : loop) reach = std::max(reach, Distance(start, point));
        const float growth = std::max(1.0f, SmallestLoop * Thickness / std::max(reach, 0.01f));
        for (Vector2& point : loop) point = start + (point - start) * growth;
    }
    return course;
}

// The course as a drawing's path, with a gap where the road passes below itself.
std::string TrackOutline::RoadPath(const Line& course) const {
    constexpr float Step = 0.5f;  // units between two points: a gap is only as exact as this
    const float halfGap = Thickness * 1.35f;
    std::vector<float> wayTo{0};  // the length of the line from its start to each of its points
    for (std::size_t i = 1; i < course.size(); ++i) wayTo.push_back(wayTo.back() + Distance(course[i - 1], course[i]));
    const auto isInGap = [&](float way) {
        return std::ranges::any_of(_crossings, [&](const Crossing& crossing) {
            const std::size_t lowerPoint = crossing.IsFirstBelow ? crossing.First : crossing.Second;
            return std::abs(wayTo[lowerPoint] - way) < halfGap;
        });
    };
    std::string path;
    bool goesOn = false;
    for (std::size_t i = 0; i + 1 < course.size(); ++i) {
        const int steps = std::max(1, static_cast<int>((wayTo[i + 1] - wayTo[i]) / Step));
        for (int step = 0; step <= steps; ++step) {
            const float share = static_cast<float>(step) / static_cast<float>(steps);
            const bool isSeen = !isInGap(Lerp(wayTo[i], wayTo[i + 1], share));
            const Vector2 at = Lerp(course[i], course[i + 1], share);
            if (isSeen) path += fmt::format("{} {:.2f} {:.2f} ", goesOn ? 'L' : 'M', at.X, at.Y);
            goesOn = isSeen;
        }
    }
    return path;
}

// Draws the second way of a fork beside the first one. If the two lines would touch, the second way is drawn farther
// from the first one than it really runs.
std::string TrackOutline::OtherWayPath(const Line& course, float squareSide) const {
    // The second way leaves the first one over this share of its length, and comes back over an equal share.
    constexpr float Swings = 0.3f;
    const float aside =
        std::copysign(std::max(std::abs(_otherWayAside) * squareSide, Thickness * 1.9f), _otherWayAside);
    std::string path;
    for (std::size_t i = _otherWayFrom; i <= _otherWayTo; ++i) {
        const float share = static_cast<float>(i - _otherWayFrom) / static_cast<float>(_otherWayTo - _otherWayFrom);
        const float swing = SmoothStep(0, 1, std::min(share, 1 - share) / Swings);  // 1: as far aside as it gets
        // There is always a previous point, as _otherWayFrom is above 0 where the road forks.
        const Vector2 way = Normalized(course[std::min(i + 1, course.size() - 1)] - course[i - 1]);
        const Vector2 at = course[i] + Vector2{-way.Y, way.X} * (aside * swing);
        path += fmt::format("{} {:.2f} {:.2f} ", i > _otherWayFrom ? 'L' : 'M', at.X, at.Y);
    }
    return path;
}

std::string TrackOutline::StartPath(const Line& course) const {
    const std::size_t from = std::min(_start, course.size() - 2);
    const Vector2 way = Normalized(course[from + 1] - course[from]) * Thickness * 1.15f;
    const Vector2 at = course[_start];
    return fmt::format("M {:.2f} {:.2f} L {:.2f} {:.2f}", at.X - way.Y, at.Y + way.X, at.X + way.Y, at.Y - way.X);
}

void TrackOutline::Paint(Painter& painter, Vector2 size) {
    if (_course.size() < 2) return;
    const float squareSide = std::min(size.X, size.Y) - Thickness;
    if (squareSide <= 0) return;
    if (!_drawing || _drawing->Size.X != squareSide) {
        _drawing = std::make_unique<engine::Sprite>();
        _drawing->Size = {squareSide, squareSide};
        _drawing->Margin = Thickness * 2;
        const auto addLine = [this](std::string path, float width, Color color) {
            SpriteLayer line;
            line.Shape = SpriteShape::Path;
            line.Path = std::move(path);
            line.Stroke = color;
            line.StrokeWidth = width;
            _drawing->Layers.push_back(std::move(line));
        };
        constexpr Color white;
        const Line course = DrawnCourse(squareSide);
        addLine(RoadPath(course), Thickness, white);
        const bool hasOtherWay = _otherWayFrom > 0 && _otherWayTo > _otherWayFrom;
        if (hasOtherWay) addLine(OtherWayPath(course, squareSide), Thickness * 0.7f, white);
        addLine(StartPath(course), Thickness * 1.1f, Palette::Find("night").value_or(Color{0, 0, 0, 1}));
        addLine(StartPath(course), Thickness * 0.6f, Palette::Find("accent").value_or(Color{}));
    }
    const Vector2 middle = Vector2{0.5f, 0.5f} * size - GetRect().PivotPoint() * size;
    const Vector2 half{squareSide / 2, squareSide / 2};
    painter.AddSprite(*_drawing, middle - half, middle + half);
}

}  // namespace vexa
