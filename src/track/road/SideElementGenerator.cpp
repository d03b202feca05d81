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

constexpr float Middle = 3.4f;             // metres from the road's centre to the middle of a patch
constexpr float HalfWidth = 2.7f;          // metres, of a patch
constexpr float Above = 0.03f;             // metres above the road
constexpr float From = 0.25f, To = 0.75f;  // shares of the segment between which the patch lies

// The surface of the road as it is drawn: straight between the cuts of its centre line. A patch that followed the curve
// itself would sink into the road.
class RoadTop {
public:
    explicit RoadTop(const Spline& center) : _cuts(CutSpline(center, 0, 1)) {
        for (std::size_t i = 0; i < _cuts.size(); ++i)
            _distances.push_back(i ? _distances.back() + Distance(_cuts[i - 1].Position, _cuts[i].Position) : 0);
    }

    Vertex At(float fraction, float right, float above) const {
        const float along = (fraction - std::floor(fraction)) * _distances.back();
        const auto next = std::upper_bound(_distances.begin() + 1, _distances.end() - 1, along) - _distances.begin();
        const auto i = static_cast<std::size_t>(next);
        const SplineFrame &a = _cuts[i - 1], &b = _cuts[i];
        const float t = InverseLerp(_distances[i - 1], _distances[i], along);
        const Vector3 up = Lerp(a.Up, b.Up, t);
        return {Lerp(a.Position, b.Position, t) + Lerp(a.Right, b.Right, t) * right + up * above, up, 0, {}};
    }

private:
    std::vector<SplineFrame> _cuts;
    std::vector<float> _distances;
};

// A pool with a bright rim and an uneven shore. On it, x leads across the road and y along the road, each from -1 to 1.
class Patch {
public:
    Patch(const RoadTop& road, std::string_view material, float middle, float above, Vector2 span)
        : _road(road), _middle(middle), _above(above), _span(span) {
        _mesh->Begin(std::string(material));
    }

    // Makes the mesh from many rungs, which lie across the road one after the other. So its triangles are short: long
    // ones would sink into the road at a crest.
    std::shared_ptr<const Mesh> Make() {
        constexpr int Rungs = 32;
        for (int i = 0; i <= Rungs; ++i) {
            const float y = -std::cos(Pi * static_cast<float>(i) / Rungs);  // -1..1, denser at the round ends
            const auto leftShore = [y](float size) { return -Shore(y, size, 11, 0); };
            const auto rightShore = [y](float size) { return Shore(y, size, 8, 2); };
            const float left = leftShore(1), right = rightShore(1);
            const float insideLeft = leftShore(Water), insideRight = rightShore(Water);
            const Color inside = std::abs(y) < Water ? Inside : Rim;
            // From shore to shore: the rim fades in, the pool follows, and the rim fades out.
            AddRung(y, {{left, Rim.WithAlpha(0)},
                        {left * 0.97f, Rim},
                        {std::max(insideLeft - 0.03f, left * 0.97f), Rim},
                        {insideLeft, inside},
                        {insideRight, inside},
                        {std::min(insideRight + 0.03f, right * 0.97f), Rim},
                        {right * 0.97f, Rim},
                        {right, Rim.WithAlpha(0)}});
        }
        for (const auto& [from, wide] : {std::pair{-0.35f, 0.16f}, std::pair{-0.08f, 0.07f}}) AddGleam(from, wide);
        return _mesh;
    }

private:
    using Rung = std::vector<std::pair<float, Color>>;

    // Colours by which the material's own is multiplied.
    static constexpr Color Inside{0.5f, 0.62f, 0.72f, 0.85f}, Rim{1, 1, 1, 0.95f}, Gleam{1, 1, 1, 0.4f};
    static constexpr float Water = 0.86f;  // where the pool ends and its rim begins: a share of the way to the shore

    // The distance from the middle to the shore at `y`, for a pool of that size. Waves and phase make the shore uneven.
    static float Shore(float y, float size, float waves, float phase) {
        const float round = std::max(1 - y * y / (size * size), 0.0f);
        return size * std::pow(round, 0.4f) * (0.93f + 0.07f * std::sin(y * waves / 2 + phase));
    }

    void AddRung(float y, const Rung& rung) {
        const float along = Lerp(_span.X, _span.Y, 0.5f + 0.5f * y);
        for (const auto& [x, color] : rung) {
            Vertex vertex = _road.At(along, _middle + HalfWidth * x, _above);
            vertex.Color = PackColor(color);
            _mesh->Add(vertex);
        }
        if (std::exchange(_isNew, false)) return;
        const auto wide = static_cast<std::uint32_t>(rung.size());
        const auto before = static_cast<std::uint32_t>(_mesh->Vertices.size()) - 2 * wide;  // the rung before this
        for (std::uint32_t k = before; k + 1 < before + wide; ++k) {
            _mesh->Triangle(k, k + wide, k + wide + 1);
            _mesh->Triangle(k, k + wide + 1, k + 1);
        }
    }

    // A slanting band of light on the smooth middle.
    void AddGleam(float from, float wide) {
        constexpr int Rungs = 10;
        _isNew = true;
        for (int i = 0; i <= Rungs; ++i) {
            const float y = Lerp(-0.3f, 0.35f, static_cast<float>(i) / Rungs), x = from + 0.5f * y;
            AddRung(y, {{x, Gleam}, {x + wide, Gleam}});
        }
    }

    const RoadTop& _road;
    float _middle, _above;
    Vector2 _span;       // where the patch begins and ends, as shares of the road
    bool _isNew = true;  // the next rung begins a ladder
    std::shared_ptr<Mesh> _mesh = std::make_shared<Mesh>();
};

}  // namespace

void SideElementGenerator::Execute(Track& track) {
    const Spline* center = track.CenterLine();
    const auto& segments = track.Data.TrackSegmentDatas;
    const auto elementOf = [](const TrackSegment& segment) {
        return std::ranges::find(Elements, GetProperty(segment, "element", "none"), &Element::Name);
    };
    if (!center || std::ranges::all_of(segments, [&](auto& s) { return elementOf(s) == std::end(Elements); })) return;

    const auto* lofts = Builder()->Owner().GetInChildren<TrackLoftGenerator>(InactiveToo);
    const float above = Above + (lofts ? lofts->OffsetY : 0);
    const RoadTop road(*center);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const auto element = elementOf(segments[i]);
        if (element == std::end(Elements)) continue;
        const float start = center->StartOf(i), length = center->StartOf(i + 1) - start;
        // The editor counts this up each time the side is changed: odd is left.
        const bool isLeft = GetProperty(segments[i], "elementSide", 0) % 2 != 0;
        const float middle = isLeft ? -Middle : Middle;
        const auto mesh =
            Patch(road, element->Name, middle, above, {start + length * From, start + length * To}).Make();
        Object& patch = Object::Create(std::string(element->Name), track.RootObject);
        auto& renderer = patch.Add<MeshRenderer>();
        renderer.CastsShadow = false;
        renderer.SetMesh(mesh);
        if (CreateFor == ObjectMode::Edit) continue;
        patch.SetLayer(Physics::Layer("Track"));
        auto& collider = patch.Add<MeshCollider>();
        collider.SetSurface(&Surface::Named(element->Surface));
        collider.SetMesh(mesh);
    }
}

static RegisterComponent<SideElementGenerator> registered("SideElementGenerator");

}  // namespace vexa
