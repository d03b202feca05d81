#include "track/road/SideElementGenerator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/shapes/Loft.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/road/TrackLoftGenerator.h"

namespace vexa {

namespace {

// What may lie on a road.
struct Element {
    std::string_view Name;  // in a segment's property "element"; also the name of the material
    const char* Surface;    // how it feels to the wheels
};
// Mud has no surface of its own: it feels like grass.
constexpr Element Elements[] = {{"ice", "Ice"}, {"oil", "Oil"}, {"mud", "Grass"}};

// Null when nothing lies on the segment.
const Element* ElementOn(const TrackSegment& segment) {
    const auto* found = std::ranges::find(Elements, GetProperty(segment, "element", "none"), &Element::Name);
    return found == std::end(Elements) ? nullptr : found;
}

constexpr float Middle = 3.4f;             // metres from the road's centre to the middle of a patch
constexpr float HalfWidth = 2.7f;          // metres, of a patch
constexpr float Above = 0.03f;             // metres above the road
constexpr float From = 0.25f, To = 0.75f;  // shares of the segment between which the patch lies

// The top of the road's mesh, which is straight between the cuts of the road's centre line. A patch along the curve
// itself would sink into the mesh.
class RoadTop {
public:
    // The mesh lies `lift` metres above the centre line.
    RoadTop(const Spline& center, float lift) : _cuts(CutSpline(center, 0, 1)), _lift(lift) {
        for (std::size_t i = 0; i < _cuts.size(); ++i)
            _distances.push_back(i ? _distances.back() + Distance(_cuts[i - 1].Position, _cuts[i].Position) : 0);
    }

    // A vertex at a fraction of the road's length, `right` metres beside the centre line and `above` metres over the
    // mesh. Fractions go round: 1.25 is the same place as 0.25.
    Vertex At(float fraction, float right, float above) const {
        const float along = (fraction - std::floor(fraction)) * _distances.back();
        const auto second = _distances.begin() + 1, last = _distances.end() - 1;
        const auto found = std::upper_bound(second, last, along);  // `last` when no earlier cut lies beyond the place
        const auto next = static_cast<std::size_t>(found - _distances.begin());
        const SplineFrame &from = _cuts[next - 1], &to = _cuts[next];
        const float t = InverseLerp(_distances[next - 1], _distances[next], along);
        const Vector3 up = Lerp(from.Up, to.Up, t);
        Vertex vertex;
        vertex.Position =
            Lerp(from.Position, to.Position, t) + Lerp(from.Right, to.Right, t) * right + up * (above + _lift);
        vertex.Normal = up;
        return vertex;
    }

private:
    std::vector<SplineFrame> _cuts;
    std::vector<float> _distances;  // for each cut: metres from the first cut
    float _lift;
};

// The distance from x = 0 to the edge of an oval at `y`. The oval reaches from y = -size to y = size. A higher
// `bumpiness` gives its edge more bumps, and `phase` shifts them.
float Shore(float y, float size, float bumpiness, float phase) {
    const float round = std::max(1 - y * y / (size * size), 0.0f);
    return size * std::pow(round, 0.4f) * (0.93f + 0.07f * std::sin(y * bumpiness / 2 + phase));
}

// The mesh of a patch: an oval with an uneven shore, and a bright rim around its inside. On the patch, x leads across
// the road and y along the road, each from -1 to 1.
class Patch {
public:
    Patch(const RoadTop& road, std::string_view material, float middle, Vector2 span)
        : _road(road), _middle(middle), _span(span) {
        _mesh->Begin(std::string(material));
    }

    // Makes the mesh from rungs that lie across the road. With fewer rungs, it would sink into the road at a crest.
    std::shared_ptr<const Mesh> Make() {
        constexpr int Rungs = 32;
        constexpr float InsideSize = 0.86f;   // the whole patch has the size 1
        constexpr float ChangeWidth = 0.03f;  // of the strip where the rim's colour changes to the inside's
        for (int i = 0; i <= Rungs; ++i) {
            const float y = -std::cos(Pi * static_cast<float>(i) / Rungs);  // -1..1, denser at the round ends
            const auto leftShore = [y](float size) { return -Shore(y, size, 11, 0); };
            const auto rightShore = [y](float size) { return Shore(y, size, 8, 2); };
            const float left = leftShore(1), right = rightShore(1);
            const float rimLeft = left * 0.97f, rimRight = right * 0.97f;
            const float insideLeft = leftShore(InsideSize), insideRight = rightShore(InsideSize);
            // Near the tips of the patch, the rim has no room for the whole ChangeWidth.
            const float changeLeft = std::max(insideLeft - ChangeWidth, rimLeft);
            const float changeRight = std::min(insideRight + ChangeWidth, rimRight);
            // The inside is shorter than the patch: the first and the last rungs cross only the rim.
            const Color middleColor = std::abs(y) < InsideSize ? Inside : Rim;
            AddRung(y,
                    {{left, Rim.WithAlpha(0)},  // see-through at the shore
                     {rimLeft, Rim},
                     {changeLeft, Rim},
                     {insideLeft, middleColor},
                     {insideRight, middleColor},  // from here on the same colours in reverse
                     {changeRight, Rim},
                     {rimRight, Rim},
                     {right, Rim.WithAlpha(0)}},
                    i == 0);
        }
        AddGleam(/*left=*/-0.35f, /*width=*/0.16f);
        AddGleam(/*left=*/-0.08f, /*width=*/0.07f);
        return _mesh;
    }

private:
    using Rung = std::vector<std::pair<float, Color>>;  // the x and the colour of each vertex, from left to right

    // Colours by which the material's own is multiplied.
    static constexpr Color Inside{0.5f, 0.62f, 0.72f, 0.85f}, Rim{1, 1, 1, 0.95f}, Gleam{1, 1, 1, 0.4f};

    // Adds the vertices of a rung, and the triangles between it and the rung before.
    void AddRung(float y, const Rung& rung, bool isFirst) {
        const float along = Lerp(_span.X, _span.Y, 0.5f + 0.5f * y);
        for (const auto& [x, color] : rung) {
            Vertex vertex = _road.At(along, _middle + HalfWidth * x, Above);
            vertex.Color = PackColor(color);
            _mesh->Add(vertex);
        }
        if (isFirst) return;
        const auto count = static_cast<std::uint32_t>(rung.size());
        const auto end = static_cast<std::uint32_t>(_mesh->Vertices.size());
        const std::uint32_t thisRung = end - count, rungBefore = thisRung - count;  // the first vertex of each
        for (std::uint32_t k = 0; k + 1 < count; ++k) {
            _mesh->Triangle(rungBefore + k, thisRung + k, thisRung + k + 1);
            _mesh->Triangle(rungBefore + k, thisRung + k + 1, rungBefore + k + 1);
        }
    }

    // Adds a slanting band of light on the inside. `left` is the x of the band's left side at y = 0.
    void AddGleam(float left, float width) {
        constexpr int Rungs = 10;
        for (int i = 0; i <= Rungs; ++i) {
            const float y = Lerp(-0.3f, 0.35f, static_cast<float>(i) / Rungs), x = left + 0.5f * y;
            AddRung(y, {{x, Gleam}, {x + width, Gleam}}, i == 0);
        }
    }

    const RoadTop& _road;
    float _middle;  // metres from the road's centre line to the middle of the patch; below 0 on the left
    Vector2 _span;  // x is where the patch begins, y where it ends, as fractions of the road's length
    std::shared_ptr<Mesh> _mesh = std::make_shared<Mesh>();
};

}  // namespace

void SideElementGenerator::Execute(Track& track) {
    const Spline* center = track.CenterLine();
    const auto& segments = track.Data.TrackSegmentDatas;
    if (!center || std::ranges::none_of(segments, ElementOn)) return;

    const auto* roadGenerator = Builder()->Owner().GetInChildren<TrackLoftGenerator>(InactiveToo);
    const RoadTop road(*center, roadGenerator ? roadGenerator->OffsetY : 0);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const Element* element = ElementOn(segments[i]);
        if (!element) continue;
        const float start = center->StartOf(i), length = center->StartOf(i + 1) - start;
        // The editor adds 1 to "elementSide" each time the player changes the side. Odd numbers mean left.
        const bool isLeft = GetProperty(segments[i], "elementSide", 0) % 2 != 0;
        const float middle = isLeft ? -Middle : Middle;
        const auto mesh = Patch(road, element->Name, middle, {start + length * From, start + length * To}).Make();
        Object& patch = Object::Create(std::string(element->Name), track.RootObject);
        auto& renderer = patch.Add<MeshRenderer>();
        renderer.CastsShadow = false;
        renderer.SetMesh(mesh);
        if (CreateFor == ObjectMode::Edit) continue;  // no car drives there, so the patch needs no collider
        patch.SetLayer(Physics::Layer("Track"));
        auto& collider = patch.Add<MeshCollider>();
        collider.SetSurface(&Surface::Named(element->Surface));
        collider.SetMesh(mesh);
    }
}

static RegisterComponent<SideElementGenerator> registered("SideElementGenerator");

}  // namespace vexa
