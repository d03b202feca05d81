#include "reports/RacingLine.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/UseEngine.h"

namespace vexa {

static constexpr float BetweenPoints = 6;  // metres
static constexpr int Rounds = 6000;        // many, as the line settles slowly

// Each point in turn moves across the road to where the line bends evenly around it: then the squares of all bends add
// up to the least. `pull` is how unevenly the line bends at a point.
RacingLine::RacingLine(const Spline& center, float room) {
    const auto count = static_cast<std::size_t>(std::max(8.0f, center.Length() / BetweenPoints));
    std::vector<Vector2> middle, right, line;
    for (std::size_t i = 0; i < count; ++i) {
        const SplineFrame frame = center.FrameAt(static_cast<float>(i) / static_cast<float>(count));
        middle.push_back({frame.Position.X, frame.Position.Z});
        const float flat = std::hypot(frame.Right.X, frame.Right.Z);
        right.push_back({frame.Right.X / flat, frame.Right.Z / flat});
    }
    line = middle;
    _aside.resize(count);
    const auto bend = [&](std::size_t i) {
        return line[(i + count - 1) % count] - line[i] * 2 + line[(i + 1) % count];
    };
    for (int round = 0; round < Rounds; ++round)
        for (std::size_t i = 0; i < count; ++i) {
            const Vector2 pull = bend((i + count - 1) % count) - bend(i) * 2 + bend((i + 1) % count);
            constexpr float PullPerMetre = 6;  // by which a point's pull changes when it moves
            const float move = (pull.X * right[i].X + pull.Y * right[i].Y) / PullPerMetre;
            _aside[i] = std::clamp(_aside[i] - move, -room, room);
            line[i] = middle[i] + right[i] * _aside[i];
        }
}

void RacingLine::TakeSideRoads(const Spline& center, const std::vector<Track::SideRoad>& roads) {
    constexpr float Apart = 12;  // metres between the roads: from there on, only the side road counts
    constexpr int Swing = 9;     // points on either side over which the way to a side road is spread
    // A point of a side road, as seen from the main one.
    struct SidePoint {
        float At;     // beside which point of the line; fractions lie between two points
        float Aside;  // metres to the right of the middle
    };
    std::vector<SidePoint> points;
    for (const Track::SideRoad& road : roads)
        for (float metres = 0; metres <= road.Path.Length(); metres += BetweenPoints) {
            const Vector3 point = road.Path.At(metres / road.Path.Length());
            const float fraction = center.Nearest(point).Fraction;
            const SplineFrame frame = center.FrameAt(fraction);
            points.push_back({fraction * static_cast<float>(_aside.size()), Dot(point - frame.Position, frame.Right)});
        }
    std::ranges::sort(points, {}, &SidePoint::At);
    std::vector<float> beside(_aside.size());  // metres to the right of the middle; 0 without a side road
    // Also fills the gap between two side roads: a car may jump there.
    for (std::size_t i = 1; i < points.size(); ++i) {
        const auto &from = points[i - 1], &to = points[i];
        for (auto at = static_cast<std::size_t>(std::ceil(from.At)); static_cast<float>(at) < to.At; ++at)
            beside[at] = Lerp(from.Aside, to.Aside, InverseLerp(from.At, to.At, static_cast<float>(at)));
    }
    // The line swings out earlier than the side road does, so that the car runs straight before whatever waits there.
    for (std::size_t i = Swing; i + Swing < _aside.size(); ++i) {
        const auto middle = beside.begin() + static_cast<std::ptrdiff_t>(i);
        const float aside = std::accumulate(middle - Swing, middle + Swing + 1, 0.0f) / (2 * Swing + 1);
        _aside[i] = Lerp(_aside[i], aside, std::min(std::abs(aside) / Apart, 1.0f));
    }
}

float RacingLine::AsideAt(float fraction) const {
    const float at = (fraction - std::floor(fraction)) * static_cast<float>(_aside.size());
    const auto i = static_cast<std::size_t>(at) % _aside.size();
    return Lerp(_aside[i], _aside[(i + 1) % _aside.size()], at - std::floor(at));
}

}  // namespace vexa
