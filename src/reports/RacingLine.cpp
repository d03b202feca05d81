#include "reports/RacingLine.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/UseEngine.h"

namespace vexa {

// The line is kept as points, one beside every few metres of the road. For each point, `_aside` tells how many metres
// it lies to the right of the road's middle.
static constexpr float BetweenPoints = 6;  // metres

// Finds the line that bends least: the one on which the squares of all bends have the smallest sum. Each point in turn
// moves across the road until the bend there is the mean of the bends at the points before and behind it. After many
// rounds the line bends as evenly as the road allows, and then the sum is smallest.
RacingLine::RacingLine(const Spline& center, float room) {
    const auto count = static_cast<std::size_t>(std::max(8.0f, center.Length() / BetweenPoints));
    std::vector<Vector2> middle, right, line;
    for (std::size_t i = 0; i < count; ++i) {
        const SplineFrame frame = center.FrameAt(static_cast<float>(i) / static_cast<float>(count));
        middle.push_back({frame.Position.X, frame.Position.Z});
        const float lengthFromAbove = std::hypot(frame.Right.X, frame.Right.Z);  // below 1 on a banked road
        right.push_back({frame.Right.X / lengthFromAbove, frame.Right.Z / lengthFromAbove});
    }
    line = middle;
    _aside.resize(count);
    // How much the line bends at a point, and to which side; nothing where it is straight.
    const auto bend = [&](std::size_t i) {
        return line[(i + count - 1) % count] - line[i] * 2 + line[(i + 1) % count];
    };
    constexpr int Rounds = 6000;  // each moves the points only a little
    for (int round = 0; round < Rounds; ++round)
        for (std::size_t i = 0; i < count; ++i) {
            const Vector2 uneven = bend((i + count - 1) % count) - bend(i) * 2 + bend((i + 1) % count);
            constexpr float ChangePerMetre = 6;  // by how much `uneven` changes when point `i` moves by a metre
            const float move = (uneven.X * right[i].X + uneven.Y * right[i].Y) / ChangePerMetre;
            _aside[i] = std::clamp(_aside[i] - move, -room, room);
            line[i] = middle[i] + right[i] * _aside[i];
        }
}

// Tells for each of `count` points of the main road how far away the side road is there: in metres to the right of the
// main road's middle. The distance is 0 before the first side road and after the last one. In a gap between two side
// roads it changes evenly from the end of the first to the start of the second, since a car may jump over the gap.
static std::vector<float> PlaceSideRoads(const Spline& center, const std::vector<Track::SideRoad>& roads,
                                         std::size_t count) {
    struct SidePoint {
        float At;     // beside which point of the main road; fractions lie between two points
        float Aside;  // metres to the right of its middle
    };
    std::vector<SidePoint> points;
    for (const Track::SideRoad& road : roads)
        for (float metres = 0; metres <= road.Path.Length(); metres += BetweenPoints) {
            const Vector3 point = road.Path.At(metres / road.Path.Length());
            const float fraction = center.Nearest(point).Fraction;
            const SplineFrame frame = center.FrameAt(fraction);
            points.push_back({fraction * static_cast<float>(count), Dot(point - frame.Position, frame.Right)});
        }
    std::ranges::sort(points, {}, &SidePoint::At);
    std::vector<float> aside(count);
    for (std::size_t i = 1; i < points.size(); ++i) {
        const auto &from = points[i - 1], &to = points[i];
        for (auto at = static_cast<std::size_t>(std::ceil(from.At)); static_cast<float>(at) < to.At; ++at)
            aside[at] = Lerp(from.Aside, to.Aside, InverseLerp(from.At, to.At, static_cast<float>(at)));
    }
    return aside;
}

void RacingLine::TakeSideRoads(const Spline& center, const std::vector<Track::SideRoad>& roads) {
    const std::vector<float> sideRoads = PlaceSideRoads(center, roads, _aside.size());
    // The line swings out earlier than the side road does, so that the car already drives straight when it comes to a
    // jump.
    constexpr int Swing = 9;  // points before and behind each one, over which the side road's place is averaged
    for (std::size_t i = Swing; i + Swing < _aside.size(); ++i) {
        const auto here = sideRoads.begin() + static_cast<std::ptrdiff_t>(i);
        const float aside = std::accumulate(here - Swing, here + Swing + 1, 0.0f) / (2 * Swing + 1);
        // The farther the side road is from the main road, the more closely the line follows the side road.
        constexpr float Apart = 12;  // metres between the two roads, from which on the line follows only the side road
        _aside[i] = Lerp(_aside[i], aside, std::min(std::abs(aside) / Apart, 1.0f));
    }
}

float RacingLine::AsideAt(float fraction) const {
    const float at = (fraction - std::floor(fraction)) * static_cast<float>(_aside.size());
    const auto i = static_cast<std::size_t>(at) % _aside.size();
    return Lerp(_aside[i], _aside[(i + 1) % _aside.size()], at - std::floor(at));
}

}  // namespace vexa
