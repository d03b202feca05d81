#include "engine/shapes/Loft.h"

#include <algorithm>

namespace engine {

namespace {

// How a section stands at a cut: its origin, and where its x and y point.
struct Ring {
    Vector3 Origin, Across, Up, Along;
    Ring(const SplineFrame& cut, bool level) : Origin(cut.Position), Across(cut.Right), Up(cut.Up), Along(cut.Forward) {
        if (!level) return;
        Across = Normalized(Vector3{cut.Forward.Z, 0, -cut.Forward.X});
        Up = Vector3::Up;
    }
    Vector3 Place(const LoftPoint& point) const { return Origin + Across * point.X + Up * point.Y; }
};

void Cap(const Ring& ring, const std::vector<LoftPoint>& section, bool front, Mesh& mesh) {
    const Vector3 normal = front ? -ring.Along : ring.Along;
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const LoftPoint& point : section) mesh.Add({ring.Place(point), normal, section.front().Color, {}});
    for (std::uint32_t i = first + 2; i < first + section.size(); ++i) {
        if (front)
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

// Adds cuts, so that one lies on each border between two stripes. The added cuts lie on the straight lines between the
// given ones, as the neighbouring layers do. The first cut lies `distance` metres along the path.
std::vector<SplineFrame> CutStripes(std::span<const SplineFrame> cuts, float stripe, float distance) {
    std::vector<SplineFrame> finer{cuts[0]};
    for (std::size_t k = 1; k < cuts.size(); ++k) {
        const float step = Distance(cuts[k - 1].Position, cuts[k].Position);
        for (float border = (std::floor(distance / stripe) + 1) * stripe; border < distance + step - 0.01f;
             border += stripe)
            if (border > distance + 0.01f) finer.push_back(Between(cuts[k - 1], cuts[k], (border - distance) / step));
        finer.push_back(cuts[k]);
        distance += step;
    }
    return finer;
}

}  // namespace

std::vector<SplineFrame> CutSpline(const Spline& path, float start, float length, float step, float turn) {
    std::vector<SplineFrame> cuts;
    const float metres = length * path.Length();
    if (metres <= 0) return cuts;
    constexpr float ProbeEvery = 2;  // metres
    const int probes = std::max(1, static_cast<int>(std::ceil(metres / ProbeEvery)));
    const float limit = std::cos(turn * DegreesToRadians);
    float since = 0;
    for (int i = 0; i <= probes; ++i) {
        const SplineFrame frame = path.FrameAt(start + length * static_cast<float>(i) / static_cast<float>(probes));
        since += metres / static_cast<float>(probes);
        const bool isEnd = i == 0 || i == probes;
        if (!isEnd && since < step && Dot(frame.Forward, cuts.back().Forward) > limit &&
            Dot(frame.Up, cuts.back().Up) > limit)
            continue;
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
        const float bend = std::asin(std::clamp(Dot(to.Forward, from.Right), -1.0f, 1.0f));  // to the right
        const int pieces = static_cast<int>(std::ceil(std::abs(bend) / (turn * DegreesToRadians)));
        for (int i = 1; i < pieces; ++i) {
            const float t = static_cast<float>(i) / static_cast<float>(pieces);
            SplineFrame frame = Between(from, to, t);
            frame.Right = Normalized(frame.Right);
            // Moves the cut aside by as much as an arc lies beside its chord.
            frame.Position -= frame.Right * (Distance(from.Position, to.Position) * bend * t * (1 - t) / 2);
            rounded.push_back(frame);
        }
    }
    return rounded;
}

void BuildLoft(std::span<const SplineFrame> given, const LoftLayer& layer, float distance, Mesh& mesh) {
    if (given.size() < 2 || layer.Section.size() < 2) return;
    const std::vector<SplineFrame> striped =
        layer.Stripe > 0 ? CutStripes(given, layer.Stripe, distance) : std::vector<SplineFrame>();
    const std::span<const SplineFrame> cuts = striped.empty() ? given : striped;
    mesh.Begin(layer.Material);
    const std::size_t strips = layer.Section.size() - 1;

    const auto addRing = [&](const Ring& ring, float along, bool hasOtherColor) {
        float across = layer.Section.front().X;
        for (std::size_t i = 0; i < strips; ++i) {
            const LoftPoint &left = layer.Section[i], &right = layer.Section[i + 1];
            const Vector3 a = ring.Place(left), b = ring.Place(right);
            const Vector3 normal = Normalized(Cross(ring.Along, b - a));
            const std::uint32_t color = hasOtherColor ? layer.OtherColor : left.Color;
            mesh.Add({a, normal, color, {across, along / layer.UvLength}});
            across += std::hypot(right.X - left.X, right.Y - left.Y);
            mesh.Add(
                {b, normal, left.EndColor && !hasOtherColor ? left.EndColor : color, {across, along / layer.UvLength}});
        }
    };

    bool hadOtherColor = false;
    for (std::size_t k = 0; k + 1 < cuts.size(); ++k) {
        const float step = Distance(cuts[k].Position, cuts[k + 1].Position);
        const bool hasOtherColor = layer.Stripe > 0 && static_cast<int>((distance + step / 2) / layer.Stripe) % 2 == 1;
        // A ring has one colour: where a stripe ends, the next one begins with a ring of its own.
        if (k == 0 || hasOtherColor != hadOtherColor) addRing(Ring(cuts[k], layer.Level), distance, hasOtherColor);
        hadOtherColor = hasOtherColor;
        distance += step;
        addRing(Ring(cuts[k + 1], layer.Level), distance, hasOtherColor);
        const auto far = static_cast<std::uint32_t>(mesh.Vertices.size() - strips * 2);
        const auto near = static_cast<std::uint32_t>(far - strips * 2);
        for (std::uint32_t i = 0; i < strips * 2; i += 2) {
            mesh.Triangle(near + i, far + i, far + i + 1);
            mesh.Triangle(near + i, far + i + 1, near + i + 1);
        }
    }
    if (!layer.Caps) return;
    constexpr bool IsFront = true;
    Cap(Ring(cuts.front(), layer.Level), layer.Section, IsFront, mesh);
    Cap(Ring(cuts.back(), layer.Level), layer.Section, !IsFront, mesh);
}

}  // namespace engine
