#include "vehicle/body/WheelMesh.h"

#include <algorithm>
#include <span>

namespace vexa {

using namespace engine;

namespace {

constexpr int Segments[] = {22, 12, 9};  // around the wheel, for each level of detail
constexpr float RoundBelow = 50;         // degrees; edges with a smaller angle between their faces look round

const Color Rubber = Color::Hex("#2A2A2F");
const Color Shade = Color::Hex("#17181B");
const Color Brake = Color::Hex("#8C9097");

Vector3 Around(float x, float radius, float turn) { return {x, std::cos(turn) * radius, std::sin(turn) * radius}; }

// Turns a profile about the axle, which makes a ring. Each point of the profile has an x and a radius, and the first
// point lies on the wheel's outer side. `knobs` is the depth of a tyre's coarse tread. The tread lies between the
// fourth and the fifth point of the profile.
void AddRing(Mesh& mesh, const char* part, Color color, std::span<const Vector2> profile, int segments,
             float knobs = 0) {
    mesh.Begin(part);
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    const auto rows = static_cast<std::uint32_t>(profile.size());
    const std::uint32_t tone = PackColor(color);
    for (int i = 0; i <= segments; ++i) {
        const float turn = 2 * Pi * static_cast<float>(i) / static_cast<float>(segments);
        for (std::size_t k = 0; k < profile.size(); ++k) {
            const bool isTread = k == 3 || k == 4;
            const float radius = profile[k].Y - (isTread && i % 2 ? knobs : 0);
            mesh.Add({Around(profile[k].X, radius, turn), {}, tone, {}});
        }
    }
    for (std::uint32_t i = 0; i < static_cast<std::uint32_t>(segments); ++i)
        for (std::uint32_t k = 0; k + 1 < rows; ++k) {
            const std::uint32_t a = first + i * rows + k, b = a + rows;
            // On the axle itself two corners are one point, and there is a triangle less.
            if (profile[k].Y > 0) mesh.Triangle(a, b + 1, b);
            if (profile[k + 1].Y > 0) mesh.Triangle(a, a + 1, b + 1);
        }
}

// A bar with bevelled sides, from the radius `hub` to the radius `rim`; `aside` moves it sideways. Its outer end lies
// at the x of `face`, its foot `dish` metres deeper.
void AddSpoke(Mesh& mesh, const WheelDesign& design, float turn, float aside, float width, float hub, float rim,
              float face, float dish) {
    const std::uint32_t frontColor = PackColor(design.Color), bevelColor = PackColor(design.Color * 0.6f);
    const Vector3 up = Around(0, 1, turn), across = Around(0, 1, turn + Pi / 2);
    // Returns a point of the bar. `along` is 0 at the hub and 1 at the rim. `sideways` is -1 at one edge of the bar and
    // 1 at the other. `depth` is how many metres the point lies behind the bar's front.
    const auto point = [&](float along, float sideways, float depth) {
        const float half = width / 2 * Lerp(1.0f, design.SpokeTaper, along);
        const float x = Lerp(face - dish, face, along) - depth;
        return Vector3{x, 0, 0} + up * Lerp(hub, rim, along) + across * (aside + half * sideways);
    };
    constexpr float Flat = 0.75f;   // share of the bar's width that its flat front takes; the rest is bevelled
    constexpr float Deep = 0.035f;  // metres by which the bar's edges lie behind its front
    mesh.Quad(point(0, -Flat, 0), point(1, -Flat, 0), point(1, Flat, 0), point(0, Flat, 0), frontColor);
    mesh.Quad(point(0, -1, Deep), point(1, -1, Deep), point(1, -Flat, 0), point(0, -Flat, 0), bevelColor);
    mesh.Quad(point(0, Flat, 0), point(1, Flat, 0), point(1, 1, Deep), point(0, 1, Deep), bevelColor);
}

constexpr float BrakeSize = 0.68f;  // share of the rim's radius

// Builds one wheel. x leads outwards from the wheel's middle; all lengths are metres.
class WheelBuilder {
public:
    WheelBuilder(const WheelDesign& design, float radius, float width, int detail)
        : _design(design),
          _segments(Segments[detail]),
          _radius(radius),
          _out(width / 2),
          _rim(radius * design.RimSize),
          _dish(width * design.Dish),
          // The spokes stand in front of a well. AddRim puts the well's bottom at x = width * (0.1 - Dish). The brake
          // lies 2 cm further out.
          _brake(width * (0.1f - design.Dish) + 0.02f) {}

    Mesh Fine() {
        AddTyre();
        AddLetters();
        AddRim();
        AddSpokes();
        return Finish();
    }

    // For wheels that are some pixels wide: a tyre, a rim's lip and the fronts of the spokes.
    Mesh Plain() {
        AddPlainTyre();
        const float face = _out * 0.8f;
        Add("surface", Shade, {{face, 0}, {face, _rim}});
        Add("metal", _design.Lip, {{face + 0.01f, _rim * 0.88f}, {_out * 0.92f, _rim * 1.02f}});
        for (int i = 0; i < _design.Spokes; ++i) {
            const float turn = TurnOf(i);
            const Vector3 up = Around(0, 1, turn), across = Around(0, _design.SpokeWidth * _rim / 2, turn + Pi / 2);
            const Vector3 from = Vector3{face + 0.01f, 0, 0} + up * (_rim * 0.08f), to = from + up * (_rim * 0.84f);
            _mesh.Quad(from - across, to - across, to + across, from + across, PackColor(_design.Color));
        }
        return Finish();
    }

    // From afar the spokes melt into one disc. This mesh also casts the shadow of the finer wheels. So its disc lies as
    // deep as their brakes: further out, it would keep the sun from the brakes.
    Mesh Plainest() {
        AddPlainTyre();
        Add("surface", (_design.Color + Shade) * 0.5f,
            {{_brake, 0}, {_brake, _rim * (BrakeSize + 0.05f)}, {_out * 0.8f, _rim}});
        return Finish();
    }

private:
    void Add(const char* part, Color color, std::initializer_list<Vector2> profile) {
        AddRing(_mesh, part, color, profile, _segments);
    }

    float TurnOf(int spoke) const { return 2 * Pi * static_cast<float>(spoke) / static_cast<float>(_design.Spokes); }

    void AddPlainTyre() {
        Add("surface", Rubber,
            {{_out * 0.9f, _rim},
             {_out, _radius * 0.93f},
             {_out * 0.8f, _radius},
             {-_out, _radius * 0.97f},
             {-_out * 0.8f, 0}});
    }

    void AddTyre() {
        const Vector2 tyre[] = {{_out * 0.86f, _rim},
                                {_out, _rim + (_radius - _rim) * 0.35f},
                                {_out * 0.97f, _radius * 0.94f},
                                {_out * 0.8f, _radius},
                                {-_out * 0.8f, _radius},
                                {-_out * 0.97f, _radius * 0.94f},
                                {-_out * 0.9f, _rim},
                                {-_out * 0.7f, 0}};
        // Knobs need twice the segments: few wide ones would give the wheel corners.
        if (_design.Knobs)
            AddRing(_mesh, "surface", Rubber, tyre, 2 * _segments, _radius * 0.04f);
        else
            AddRing(_mesh, "surface", Rubber, tyre, _segments);
    }

    // A coloured ring on the tyre's side stands for its letters.
    void AddLetters() {
        if (_design.Letters.A <= 0) return;
        const float low = _rim + (_radius - _rim) * 0.36f, high = _rim + (_radius - _rim) * 0.62f;
        Add("surface", _design.Letters, {{_out + 0.003f, low}, {_out * 0.985f + 0.003f, high}});
    }

    // The well behind the spokes, the brake's disc in it, and the lip around both.
    void AddRim() {
        const float well = _out * 0.2f - _dish;  // x of its bottom: width * (0.1 - Dish)
        Add("surface", Shade, {{well, 0}, {well, _rim * 0.9f}, {_out * 0.8f, _rim * 0.93f}});
        Add("surface", Brake, {{_brake, 0}, {_brake, _rim * BrakeSize}});
        Add("metal", _design.Lip,
            {{_out * 0.8f, _rim * 0.88f}, {_out * 0.94f, _rim * 0.94f}, {_out * 0.92f, _rim * 1.02f}});
    }

    void AddSpokes() {
        const float face = _out * 0.84f, hub = _rim * 0.2f, width = _design.SpokeWidth * _rim;
        _mesh.Begin("metal");
        for (int i = 0; i < _design.Spokes; ++i) {
            const auto add = [&](float aside, float wide) {
                AddSpoke(_mesh, _design, TurnOf(i), aside, wide, hub * 0.7f, _rim * 0.92f, face, _dish);
            };
            if (_design.Twin)
                for (const float side : {-1.0f, 1.0f}) add(side * width * 0.6f, width * 0.6f);
            else
                add(0, width);
        }
        // The hub's cap covers the feet of the spokes.
        const float foot = face - _dish;
        const Vector2 cap[] = {{foot + 0.022f, 0}, {foot + 0.022f, hub * 0.75f}, {foot - 0.02f, hub * 1.25f}};
        AddRing(_mesh, "metal", _design.Color, cap, 12);
    }

    Mesh Finish() {
        _mesh.MergeParts();
        _mesh.RecomputeNormals(RoundBelow);
        return std::move(_mesh);
    }

    const WheelDesign& _design;
    const int _segments;
    const float _radius, _out;        // of the tyre: its radius, and x of its outer side
    const float _rim, _dish, _brake;  // the rim's radius, how deep its hub lies, and x of the brake
    Mesh _mesh;
};

}  // namespace

Mesh MakeWheelMesh(const WheelDesign& design, float radius, float width, int detail) {
    WheelBuilder wheel(design, radius, width, detail);
    return detail == 0 ? wheel.Fine() : detail == 1 ? wheel.Plain() : wheel.Plainest();
}

}  // namespace vexa
