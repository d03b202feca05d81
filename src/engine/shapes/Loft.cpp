#include "engine/shapes/Loft.h"

#include <algorithm>

// A loft is the surface that a cross-section leaves behind when it is swept along a path. The path is cut in some
// places. At each cut stands a ring, made of the section's corners. Between two neighbouring rings, each edge of the
// section becomes a strip.
//
// A layer may also have stripes, as a kerb has: its colour changes to another one and back, again and again along the
// path.
namespace engine {

namespace {

// How a section stands at a cut: its origin, and where its x and y point. A `level` one stands upright, even where the
// path leans to a side.
struct Ring {
    Vector3 Origin, Across, Up, Along;
    Ring(const SplineFrame& cut, bool level) : Origin(cut.Position), Across(cut.Right), Up(cut.Up), Along(cut.Forward) {
        if (!level) return;
        Across = Normalized(Vector3{cut.Forward.Z, 0, -cut.Forward.X});
        Up = Vector3::Up;
    }
    Vector3 Place(const LoftPoint& point) const { return Origin + Across * point.X + Up * point.Y; }
};

// Adds the corners of a ring: two for each strip. Neighbouring strips don't share a corner, because they differ in
// normal and colour. The ring stands `along` metres from the start of the path.
void AddRing(const Ring& ring, const LoftLayer& layer, float along, bool hasOtherColor, Mesh& mesh) {
    const float v = along / layer.UvLength;
    float across = layer.Section.front().X;
    for (std::size_t i = 0; i + 1 < layer.Section.size(); ++i) {
        const LoftPoint &left = layer.Section[i], &right = layer.Section[i + 1];
        const Vector3 a = ring.Place(left), b = ring.Place(right);
        const Vector3 normal = Normalized(Cross(ring.Along, b - a));
        // A strip may fade from one colour at its left corner to another at its right. In a stripe of the other colour
        // it doesn't fade.
        const std::uint32_t leftColor = hasOtherColor ? layer.OtherColor : left.Color;
        const bool fades = left.EndColor != 0 && !hasOtherColor;
        const std::uint32_t rightColor = fades ? left.EndColor : leftColor;
        mesh.Add({a, normal, leftColor, {across, v}});
        across += std::hypot(right.X - left.X, right.Y - left.Y);
        mesh.Add({b, normal, rightColor, {across, v}});
    }
}

// Closes the surface at one end of the path.
void Cap(const Ring& ring, const std::vector<LoftPoint>& section, bool isStart, Mesh& mesh) {
    const Vector3 normal = isStart ? -ring.Along : ring.Along;
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const LoftPoint& point : section) mesh.Add({ring.Place(point), normal, section.front().Color, {}});
    for (std::uint32_t i = first + 2; i < first + section.size(); ++i) {
        if (isStart)
            mesh.Triangle(first, i - 1, i);
        else
            mesh.Triangle(first, i, i - 1);
    }
}

SplineFrame Between(const SplineFrame& a, const SplineFrame& b, float t) {
    return {Lerp(a.Position, b.Position, t), Lerp(a.Forward, b.Forward, t),
            Lerp(a.Right, b.Right, t),       Lerp(a.Up, b.Up, t),
            Lerp(a.Twist, b.Twist, t),       a.Radius};
}

// Each stripe is `stripe` metres long. Adds cuts, so that one lies on each border between two stripes. An added cut
// lies on the straight line between the given cuts before and after it. So the surface keeps its shape, and no gap
// opens beside a layer without stripes. The first cut lies `along` metres from the start of the path.
std::vector<SplineFrame> CutStripes(std::span<const SplineFrame> cuts, float stripe, float along) {
    constexpr float Nearest = 0.01f;  // metres: a border that is nearer to a given cut needs none of its own
    std::vector<SplineFrame> finer{cuts[0]};
    for (std::size_t k = 1; k < cuts.size(); ++k) {
        const float step = Distance(cuts[k - 1].Position, cuts[k].Position);
        float border = (std::floor(along / stripe) + 1) * stripe;
        for (; border < along + step - Nearest; border += stripe)
            if (border > along + Nearest) finer.push_back(Between(cuts[k - 1], cuts[k], (border - along) / step));
        finer.push_back(cuts[k]);
        along += step;
    }
    return finer;
}

}  // namespace

std::vector<SplineFrame> CutSpline(const Spline& path, float start, float length, float step, float turn) {
    std::vector<SplineFrame> cuts;
    const float metres = length * path.Length();  // `start` and `length` are shares of the path's length
    if (metres <= 0) return cuts;
    // Looks at the path in many places, and cuts it only in some of them.
    constexpr float ProbeEvery = 2;  // metres
    const int probes = std::max(1, static_cast<int>(std::ceil(metres / ProbeEvery)));
    const float limit = std::cos(turn * DegreesToRadians);
    float since = 0;  // metres from the last cut
    for (int i = 0; i <= probes; ++i) {
        const SplineFrame frame = path.FrameAt(start + length * static_cast<float>(i) / static_cast<float>(probes));
        since += metres / static_cast<float>(probes);
        const bool isEnd = i == 0 || i == probes;
        const auto hasTurned = [&] {
            const SplineFrame& last = cuts.back();
            return Dot(frame.Forward, last.Forward) <= limit || Dot(frame.Up, last.Up) <= limit;
        };
        if (!isEnd && since < step && !hasTurned()) continue;
        cuts.push_back(frame);
        since = 0;
    }
    return cuts;
}

std::vector<SplineFrame> RoundBends(std::span<const SplineFrame> cuts, float turn) {
    std::vector<SplineFrame> rounded;
    for (std::size_t k = 0; k < cuts.size(); ++k) {
        rounded.push_back(cuts[k]);
        if (k + 1 == cuts.size()) break;
        const SplineFrame &from = cuts[k], &to = cuts[k + 1];
        const float bend = std::asin(std::clamp(Dot(to.Forward, from.Right), -1.0f, 1.0f));  // radians to the right
        const int pieces = static_cast<int>(std::ceil(std::abs(bend) / (turn * DegreesToRadians)));
        for (int i = 1; i < pieces; ++i) {
            const float t = static_cast<float>(i) / static_cast<float>(pieces);
            SplineFrame frame = Between(from, to, t);
            frame.Right = Normalized(frame.Right);  // or the surface would be narrower here
            // Moves the cut aside by as much as an arc lies beside its chord.
            frame.Position -= frame.Right * (Distance(from.Position, to.Position) * bend * t * (1 - t) / 2);
            rounded.push_back(frame);
        }
    }
    return rounded;
}

void BuildLoft(std::span<const SplineFrame> given, const LoftLayer& layer, float distance, Mesh& mesh) {
    if (given.size() < 2 || layer.Section.size() < 2) return;
    const bool hasStripes = layer.Stripe > 0;
    const std::vector<SplineFrame> striped =
        hasStripes ? CutStripes(given, layer.Stripe, distance) : std::vector<SplineFrame>();
    const std::span<const SplineFrame> cuts = hasStripes ? striped : given;
    mesh.Begin(layer.Material);
    const std::size_t ringSize = (layer.Section.size() - 1) * 2;  // vertices

    float along = distance;  // metres from the start of the path to the cut
    bool hadOtherColor = false;
    for (std::size_t k = 0; k + 1 < cuts.size(); ++k) {
        const float step = Distance(cuts[k].Position, cuts[k + 1].Position);
        // The stripe between these two cuts is found by its middle.
        const bool hasOtherColor = hasStripes && static_cast<int>((along + step / 2) / layer.Stripe) % 2 == 1;
        // The first cut has no ring yet. Each later cut has one, which ends the strips before it and has their colour.
        // So where a stripe begins, a second ring is added at the same cut, in the new colour.
        const bool beginsStripe = hasOtherColor != hadOtherColor;
        const bool isFirstCut = k == 0;
        if (isFirstCut || beginsStripe) AddRing(Ring(cuts[k], layer.Level), layer, along, hasOtherColor, mesh);
        hadOtherColor = hasOtherColor;
        along += step;
        AddRing(Ring(cuts[k + 1], layer.Level), layer, along, hasOtherColor, mesh);
        // Joins the two rings that were added last.
        const auto far = static_cast<std::uint32_t>(mesh.Vertices.size() - ringSize);
        const auto near = static_cast<std::uint32_t>(far - ringSize);
        for (std::uint32_t i = 0; i < ringSize; i += 2) {
            mesh.Triangle(near + i, far + i, far + i + 1);
            mesh.Triangle(near + i, far + i + 1, near + i + 1);
        }
    }
    if (!layer.Caps) return;
    constexpr bool AtStart = true, AtEnd = false;
    Cap(Ring(cuts.front(), layer.Level), layer.Section, AtStart, mesh);
    Cap(Ring(cuts.back(), layer.Level), layer.Section, AtEnd, mesh);
}

}  // namespace engine
