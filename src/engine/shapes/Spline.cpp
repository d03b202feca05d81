#include "engine/shapes/Spline.h"

#include "engine/scene/Template.h"

namespace engine {

namespace {

constexpr std::size_t SamplesPerPiece = 8;

}  // namespace

Knot& Spline::Add(Vector3 position, Vector3 inHandle, Vector3 outHandle, float twist) {
    Knots.push_back(std::make_shared<Knot>(Knot{position, inHandle, outHandle, twist}));
    return *Knots.back();
}

bool Spline::Has(const std::shared_ptr<Knot>& knot) const { return std::ranges::find(Knots, knot) != Knots.end(); }

std::size_t Spline::Pieces() const {
    if (Knots.size() < 2) return 0;
    return Closed ? Knots.size() : Knots.size() - 1;
}

Vector3 Spline::Point(Place place) const {
    const Knot& a = *Knots[place.Piece];
    const Knot& b = *Knots[(place.Piece + 1) % Knots.size()];
    const float t = place.T, u = 1 - t;
    return a.Position * (u * u * u) + a.OutHandle * (3 * u * u * t) + b.InHandle * (3 * u * t * t) +
           b.Position * (t * t * t);
}

Vector3 Spline::Slope(Place place) const {
    const Knot& a = *Knots[place.Piece];
    const Knot& b = *Knots[(place.Piece + 1) % Knots.size()];
    const float t = place.T, u = 1 - t;
    const Vector3 slope = (a.OutHandle - a.Position) * (3 * u * u) + (b.InHandle - a.OutHandle) * (6 * u * t) +
                          (b.Position - b.InHandle) * (3 * t * t);
    if (Dot(slope, slope) > 1e-10f) return slope;
    // A handle that lies on its knot gives no direction there, but a point a little further inside does.
    const float inside = t > 0.5f ? -0.02f : 0.02f;
    return (Point({place.Piece, t + inside}) - Point(place)) / inside;
}

Vector3 Spline::Bend(Place place) const {
    const Knot& a = *Knots[place.Piece];
    const Knot& b = *Knots[(place.Piece + 1) % Knots.size()];
    return (b.InHandle - a.OutHandle * 2 + a.Position) * (6 * (1 - place.T)) +
           (b.Position - b.InHandle * 2 + a.OutHandle) * (6 * place.T);
}

float Spline::ComputeLength() {
    _samples.clear();
    _length = 0;
    if (Knots.empty()) return 0;
    _samples.reserve(Pieces() * SamplesPerPiece + 1);
    _samples.push_back({Knots.front()->Position, 0});
    for (std::size_t piece = 0; piece < Pieces(); ++piece) {
        for (std::size_t i = 1; i <= SamplesPerPiece; ++i) {
            // The way over a middle point is nearer to the curve's length than the straight way.
            const float t = static_cast<float>(i) / SamplesPerPiece;
            const Vector3 middle = Point({piece, t - 0.5f / SamplesPerPiece}), end = Point({piece, t});
            _length += Distance(_samples.back().Position, middle) + Distance(middle, end);
            _samples.push_back({end, _length});
        }
    }
    return _length;
}

Spline::Place Spline::PlaceAt(float fraction) const {
    fraction = Closed ? fraction - std::floor(fraction) : Clamp01(fraction);
    if (std::isnan(fraction) || _samples.empty()) return {Pieces() - 1, 1};
    const float distance = fraction * _length;
    // The search begins at the sample that would be right if all pieces were equally long. Mostly it is nearly right.
    auto low = _samples.begin() + static_cast<std::ptrdiff_t>(fraction * static_cast<float>(_samples.size() - 1));
    auto high = low + 1;
    // Goes back in growing steps while `low` lies beyond the distance.
    for (std::ptrdiff_t step = 2; low != _samples.begin() && low->Distance > distance; step *= 4) {
        high = low;
        low -= std::min(step, low - _samples.begin());
    }
    // Goes forward in growing steps until `high` lies beyond it.
    for (std::ptrdiff_t step = 2; high != _samples.end() && high->Distance <= distance; step *= 4) {
        low = high;
        high += std::min(step, _samples.end() - high);
    }
    const auto next = std::ranges::upper_bound(low, high, distance, {}, &Sample::Distance);
    if (next == _samples.end()) return {Pieces() - 1, 1};
    const auto index = static_cast<std::size_t>(next - _samples.begin()) - 1;
    const Sample& from = _samples[index];
    const float within = (distance - from.Distance) / (next->Distance - from.Distance);
    return {index / SamplesPerPiece,
            (static_cast<float>(index % SamplesPerPiece) + within) / static_cast<float>(SamplesPerPiece)};
}

Vector3 Spline::At(float fraction) const {
    if (Knots.empty()) return {};
    if (Pieces() == 0 || _length <= 0) return Knots.front()->Position;
    return Point(PlaceAt(fraction));
}

SplineFrame Spline::FrameAt(float fraction) const {
    SplineFrame frame;
    frame.Position = At(fraction);
    if (Pieces() == 0 || _length <= 0) return frame;

    const Place place = PlaceAt(fraction);
    const Knot& a = *Knots[place.Piece];
    const Knot& b = *Knots[(place.Piece + 1) % Knots.size()];
    const Vector3 slope = Slope(place), bend = Bend(place);
    // Seen from above, a curve's radius is the cube of the slope's length, divided by the cross product of slope and
    // bend. With a radius of more than 100 km, the spline counts as straight.
    const float length = std::hypot(slope.X, slope.Z);
    const float cross = slope.Z * bend.X - slope.X * bend.Z;
    const bool isCurved = std::abs(cross) > 1e-5f * length * length * length;
    // A handle that lies on its knot makes a straight end. Rounding errors would look like a bend there.
    const bool isAtStraightEnd =
        (place.T == 0 && a.OutHandle == a.Position) || (place.T == 1 && b.InHandle == b.Position);
    frame.Radius = isCurved && !isAtStraightEnd ? length * length * length / cross : 0;

    frame.Twist = SmoothStep(a.Twist, b.Twist, place.T);
    const Quaternion look = Quaternion::LookRotation(slope) * Quaternion::AngleAxis(-frame.Twist, Vector3::Forward);
    frame.Forward = look * Vector3::Forward;
    frame.Right = look * Vector3::Right;
    frame.Up = look * Vector3::Up;
    return frame;
}

float Spline::StartOf(std::size_t piece) const {
    const std::size_t index = piece * SamplesPerPiece;
    return _length > 0 && index < _samples.size() ? _samples[index].Distance / _length : 1;
}

SplinePoint Spline::Nearest(Vector3 point, int refinements) const {
    SplinePoint found;
    if (_samples.empty()) return found;
    std::size_t nearest = 0;
    float best = 1e30f;
    for (std::size_t i = 0; i < _samples.size(); ++i) {
        const Vector3 way = _samples[i].Position - point;
        const float squared = Dot(way, way);
        if (squared >= best) continue;
        best = squared;
        nearest = i;
    }
    if (_length <= 0) {  // the whole spline is one point
        const Vector3 only = _samples[0].Position;
        return {.Position = only, .Ahead = only, .Fraction = 0, .Distance = Distance(only, point)};
    }

    // The search begins at the nearest sample. Each round goes a step back or on if that leads nearer to the point. The
    // next round's step is half as long.
    float fraction = _samples[nearest].Distance / _length;
    float step = 0.5f / static_cast<float>(_samples.size());
    constexpr int Halvings = 4;  // how often each refinement halves the step
    for (int round = 0; round < refinements * Halvings; ++round, step *= 0.5f) {
        for (const float tried : {fraction - step, fraction + step}) {
            const Vector3 way = At(tried) - point;
            const float squared = Dot(way, way);
            if (squared >= best) continue;
            best = squared;
            fraction = tried;
            break;
        }
    }
    fraction = Closed ? fraction - std::floor(fraction) : Clamp01(fraction);
    found.Position = At(fraction);
    found.Fraction = fraction;
    found.Distance = std::sqrt(best);
    found.Ahead = found.Position + Normalized(Slope(PlaceAt(fraction)));
    return found;
}

Spline Spline::Outline(float distance, bool centred) const {
    // With `centred`, the outlines to the right and to the left lie `distance` apart.
    const float side = centred ? distance / 2 : distance;  // metres to the right of this spline
    const auto right = [](Vector3 along) { return Normalized(Vector3{along.Z, 0, -along.X}); };
    Spline outline;
    outline.Closed = Closed;
    const std::size_t pieces = Pieces();
    for (std::size_t i = 0; i < Knots.size(); ++i) {
        const Knot& knot = *Knots[i];
        const bool hasNext = i < pieces, hasPrevious = i > 0 || (Closed && pieces > 0);
        const Vector3 forward = hasNext ? Slope({i, 0}) : hasPrevious ? Slope({i - 1, 1}) : Vector3::Forward;
        const Vector3 position = knot.Position + right(forward) * side;
        // Beside a bend, the outline is longer or shorter than this spline. Its handles change by the same factor.
        const auto scaled = [&](Vector3 handle, std::size_t piece) {
            const Vector3 start = Point({piece, 0}), end = Point({piece, 1});
            const Vector3 besideStart = start + right(Slope({piece, 0})) * side;
            const Vector3 besideEnd = end + right(Slope({piece, 1})) * side;
            const float chord = Distance(start, end);
            const float factor = chord > 1e-4f ? Distance(besideStart, besideEnd) / chord : 1;
            return position + (handle - knot.Position) * factor;
        };
        outline.Add(position, hasPrevious ? scaled(knot.InHandle, (i + Knots.size() - 1) % Knots.size()) : position,
                    hasNext ? scaled(knot.OutHandle, i) : position, knot.Twist);
    }
    outline.ComputeLength();
    return outline;
}

void SplineShape::OnCreated() {
    for (Spline& spline : Splines) spline.ComputeLength();
}

static RegisterComponent<SplineShape> registered("SplineShape");

}  // namespace engine
