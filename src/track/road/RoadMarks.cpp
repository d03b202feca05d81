#include "track/road/RoadMarks.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Window.h"
#include "engine/shapes/Polygon.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/road/RoadLoft.h"
#include "track/rules/GoalCheckPoint.h"
#include "track/scenery/Lettering.h"

namespace vexa {

namespace {

using Outline = std::vector<Vector2>;

constexpr float SeenTo = 190;       // metres
constexpr float LongStraight = 90;  // metres that a name needs
constexpr float FromLine = 55;      // metres on both sides of the line that belong to the grid
constexpr float Step = 4;           // metres, of the search for corners

// Across and along, from the middle of the front edge.
const std::vector<Outline> GridBox = {{{-1.45f, 0}, {1.45f, 0}, {1.45f, 0.25f}, {-1.45f, 0.25f}},
                                      {{-1.45f, -0.7f}, {-1.28f, -0.7f}, {-1.28f, 0}, {-1.45f, 0}},
                                      {{1.28f, -0.7f}, {1.45f, -0.7f}, {1.45f, 0}, {1.28f, 0}}};
// To the right; a bend to the left mirrors it.
const std::vector<Outline> Arrow = {{{-0.7f, -3.2f},
                                     {-0.25f, -3.2f},
                                     {-0.25f, 0.1f},
                                     {0.35f, 1.1f},
                                     {0.35f, 0.2f},
                                     {1.35f, 1.9f},
                                     {0.35f, 3.6f},
                                     {0.35f, 2.5f},
                                     {-0.7f, 0.7f}}};

Mesh Resized(Mesh mesh, float width, float length) {
    for (Vertex& vertex : mesh.Vertices) vertex.Position = vertex.Position * Vector3{width, length, 1};
    return mesh;
}

}  // namespace

void RoadMarks::Paint(Track& track, const Mesh& shape, const std::string& color, float along, float right) const {
    const Spline& center = *track.CenterLine();
    const std::uint32_t paint = PackColor(track.TrackBuilder->PaletteColor(color));
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin("road-paint");
    for (const Vertex& vertex : shape.Vertices) {
        const float at = along + vertex.Position.Y, aside = right + vertex.Position.X;
        const SplineFrame frame = center.FrameAt(at / center.Length());
        mesh->Add({frame.Position + frame.Right * aside, frame.Up, paint, {aside, at / 10}});
    }
    mesh->Indices = shape.Indices;
    mesh->Parts.front().Count = static_cast<std::uint32_t>(mesh->Indices.size());
    auto& renderer = Object::Create("Road mark", track.RootObject).Add<MeshRenderer>();
    renderer.CastsShadow = false;
    renderer.SetMesh(mesh);
    renderer.AddLevel(SeenTo, nullptr);
    const RoadLoft* road = track.TrackBuilder->Owner().GetInChildren<RoadLoft>(true);
    if (road && Window::IsOpen()) renderer.SetMaterial("road-paint", WornPaint(road->Wear, *track.TrackBuilder));
}

void RoadMarks::PaintGrid(Track& track) const {
    constexpr float Nose = 2.5f;  // metres before a car's middle
    const Spline& center = *track.CenterLine();
    for (std::size_t i = 0; i < track.StartPositions.size(); ++i) {
        const Vector3 slot = track.StartPositions[i]->Position();
        const float fraction = center.Nearest(slot).Fraction;
        const SplineFrame frame = center.FrameAt(fraction);
        const float along = fraction * center.Length() + Nose, right = Dot(slot - frame.Position, frame.Right);
        Paint(track, FillPolygons(GridBox), Color, along, right);
        // Beside the car, where it stays to be read.
        Paint(track, Resized(MakeLettering(std::to_string(i + 1)), 1.1f, 1.7f), Color, along - 2.6f,
              right + (right > 0 ? -2.5f : 2.5f));
    }
}

void RoadMarks::PaintAhead(Track& track) const {
    const Spline& center = *track.CenterLine();
    const float length = center.Length(), line = center.Nearest(track.Goal->Owner().Position()).Fraction * length;
    const auto radiusAt = [&](float along) { return center.FrameAt(along / length).Radius; };
    const auto isBend = [&](float along) {
        const float radius = radiusAt(along);
        return radius != 0 && std::abs(radius) < CornerRadius * 2;
    };
    std::size_t name = 0;
    float straight = 0;  // metres since the last bend
    for (float from = FromLine; from < length - FromLine; from += Step) {
        const float along = line + from, radius = radiusAt(along);
        if (!isBend(along)) {
            straight += Step;
            continue;
        }
        if (straight > LongStraight && !Names.empty()) {
            const Mesh letters = MakeLettering(Names[name++ % Names.size()]);
            const float width = letters.GetBounds().Size().X;
            Paint(track, Resized(letters, std::min(3.0f, 11 / width), NameLength), NameColor, along - straight / 2, 0);
        }
        // The road may begin to bend softly: what counts is the corner that follows.
        const float tightest = std::abs(radiusAt(along + 12)) > 0 ? radiusAt(along + 12) : radius;
        if (straight > 30 && std::abs(tightest) < CornerRadius)
            for (const float lane : {-3.4f, 3.4f}) {
                Mesh arrow = FillPolygons(Arrow);
                if (tightest < 0) {
                    arrow = Resized(arrow, -1, 1);
                    for (std::size_t i = 0; i + 2 < arrow.Indices.size(); i += 3)
                        std::swap(arrow.Indices[i], arrow.Indices[i + 1]);
                }
                Paint(track, arrow, Color, along - 16, lane);
            }
        straight = 0;
    }
}

void RoadMarks::Execute(Track& track) {
    if (!track.CenterLine() || track.CenterLine()->Length() <= 0) return;
    PaintGrid(track);
    if (track.Goal) PaintAhead(track);
}

static RegisterComponent<RoadMarks> registered("RoadMarks");

}  // namespace vexa
