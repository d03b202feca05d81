#include "vehicle/body/WheelMesh.h"

#include <algorithm>
#include <span>

namespace vexa {

using namespace engine;

namespace {

constexpr int Segments[] = {22, 12, 9};  // around the wheel, for each level of detail
constexpr float RoundBelow = 50;         // degrees between two faces, below which their edge looks round

const Color Rubber = Color::Hex("#2A2A2F");
const Color Shade = Color::Hex("#17181B");
const Color Brake = Color::Hex("#8C9097");

Vector3 Around(float x, float radius, float turn) { return {x, std::cos(turn) * radius, std::sin(turn) * radius}; }

// Turns a profile of x and radius about the axle; it runs from the outer side inwards.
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
            if (profile[k].Y > 0) mesh.Triangle(a, b + 1, b);
            if (profile[k + 1].Y > 0) mesh.Triangle(a, a + 1, b + 1);
        }
}

// A bar from the hub to the rim with bevelled sides; `aside` moves it sideways.
void AddSpoke(Mesh& mesh, const WheelDesign& design, float turn, float aside, float width, float hub, float rim,
              float face, float dish) {
    const std::uint32_t tone = PackColor(design.Color), side = PackColor(design.Color * 0.6f);
    const Vector3 up = Around(0, 1, turn), across = Around(0, 1, turn + Pi / 2);
    const auto point = [&](float along, float share, float depth) {
        const float half = width / 2 * Lerp(1.0f, design.SpokeTaper, along);
        const float x = Lerp(face - dish, face, along) - depth;
        return Vector3{x, 0, 0} + up * Lerp(hub, rim, along) + across * (aside + half * share);
    };
    constexpr float Deep = 0.035f;
    mesh.Quad(point(0, -0.75f, 0), point(1, -0.75f, 0), point(1, 0.75f, 0), point(0, 0.75f, 0), tone);
    mesh.Quad(point(0, -1, Deep), point(1, -1, Deep), point(1, -0.75f, 0), point(0, -0.75f, 0), side);
    mesh.Quad(point(0, 0.75f, 0), point(1, 0.75f, 0), point(1, 1, Deep), point(0, 1, Deep), side);
}

constexpr float BrakeSize = 0.68f;  // share of the rim's radius
float BrakePlace(const WheelDesign& design, float width) { return width * (0.1f - design.Dish) + 0.02f; }

// For wheels that are a few pixels wide: a tyre, a rim's lip and the fronts of the spokes, which melt into one disc
// from afar.
Mesh MakePlainWheel(const WheelDesign& design, float radius, float width, int detail) {
    const int segments = Segments[detail];
    const float out = width / 2, rim = radius * design.RimSize, face = out * 0.8f;
    Mesh mesh;
    const Vector2 tyre[] = {
        {out * 0.9f, rim}, {out, radius * 0.93f}, {out * 0.8f, radius}, {-out, radius * 0.97f}, {-out * 0.8f, 0}};
    AddRing(mesh, "surface", Rubber, tyre, segments);
    if (detail == 2) {
        // The plainest wheel also casts the shadow of the fine ones: its disc lies as deep as their brakes, so that the
        // sun reaches these.
        const float brake = BrakePlace(design, width);
        const Vector2 disc[] = {{brake, 0}, {brake, rim * (BrakeSize + 0.05f)}, {face, rim}};
        AddRing(mesh, "surface", (design.Color + Shade) * 0.5f, disc, segments);
    } else {
        const Vector2 disc[] = {{face, 0}, {face, rim}};
        AddRing(mesh, "surface", Shade, disc, segments);
    }
    if (detail < 2) {
        const Vector2 lip[] = {{face + 0.01f, rim * 0.88f}, {out * 0.92f, rim * 1.02f}};
        AddRing(mesh, "metal", design.Lip, lip, segments);
        for (int i = 0; i < design.Spokes; ++i) {
            const float turn = 2 * Pi * static_cast<float>(i) / static_cast<float>(design.Spokes);
            const Vector3 up = Around(0, 1, turn), across = Around(0, design.SpokeWidth * rim / 2, turn + Pi / 2);
            const Vector3 from = Vector3{face + 0.01f, 0, 0} + up * (rim * 0.08f), to = from + up * (rim * 0.84f);
            mesh.Quad(from - across, to - across, to + across, from + across, PackColor(design.Color));
        }
    }
    return mesh;
}

}  // namespace

Mesh MakeWheelMesh(const WheelDesign& design, float radius, float width, int detail) {
    if (detail > 0) {
        Mesh plain = MakePlainWheel(design, radius, width, detail);
        plain.MergeParts();
        plain.RecomputeNormals(RoundBelow);
        return plain;
    }
    const int segments = Segments[0];
    const float out = width / 2, rim = radius * design.RimSize, dish = width * design.Dish;
    Mesh mesh;
    const Vector2 tyre[] = {{out * 0.86f, rim},
                            {out, rim + (radius - rim) * 0.35f},
                            {out * 0.97f, radius * 0.94f},
                            {out * 0.8f, radius},
                            {-out * 0.8f, radius},
                            {-out * 0.97f, radius * 0.94f},
                            {-out * 0.9f, rim},
                            {-out * 0.7f, 0}};
    // Knobs need twice the segments: few wide ones would give the wheel corners.
    if (design.Knobs)
        AddRing(mesh, "surface", Rubber, tyre, 2 * segments, radius * 0.04f);
    else
        AddRing(mesh, "surface", Rubber, tyre, segments);
    if (design.Letters.A > 0) {
        const float low = rim + (radius - rim) * 0.36f, high = rim + (radius - rim) * 0.62f;
        const Vector2 ring[] = {{out * 1.0f + 0.003f, low}, {out * 0.985f + 0.003f, high}};
        AddRing(mesh, "surface", design.Letters, ring, segments);
    }
    const Vector2 well[] = {{out * 0.2f - dish, 0}, {out * 0.2f - dish, rim * 0.9f}, {out * 0.8f, rim * 0.93f}};
    AddRing(mesh, "surface", Shade, well, segments);
    const float brake = BrakePlace(design, width);
    const Vector2 disc[] = {{brake, 0}, {brake, rim * BrakeSize}};
    AddRing(mesh, "surface", Brake, disc, segments);
    const Vector2 lip[] = {{out * 0.8f, rim * 0.88f}, {out * 0.94f, rim * 0.94f}, {out * 0.92f, rim * 1.02f}};
    AddRing(mesh, "metal", design.Lip, lip, segments);

    const float face = out * 0.84f, hub = rim * 0.2f;
    mesh.Begin("metal");
    for (int i = 0; i < design.Spokes; ++i) {
        const float turn = 2 * Pi * static_cast<float>(i) / static_cast<float>(design.Spokes);
        const float spoke = design.SpokeWidth * rim;
        if (design.Twin)
            for (const float side : {-1.0f, 1.0f})
                AddSpoke(mesh, design, turn, side * spoke * 0.6f, spoke * 0.6f, hub * 0.7f, rim * 0.92f, face, dish);
        else
            AddSpoke(mesh, design, turn, 0, spoke, hub * 0.7f, rim * 0.92f, face, dish);
    }
    const float middle = face - dish;
    const Vector2 cap[] = {{middle + 0.022f, 0}, {middle + 0.022f, hub * 0.75f}, {middle - 0.02f, hub * 1.25f}};
    AddRing(mesh, "metal", design.Color, cap, 12);
    mesh.MergeParts();
    mesh.RecomputeNormals(RoundBelow);
    return mesh;
}

}  // namespace vexa
