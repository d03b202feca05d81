#include "track/road/SideElementGenerator.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/shapes/Loft.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/road/TrackLoftGenerator.h"

namespace vexa {

namespace {

// Its name is that of its material, too.
struct Element {
    std::string_view Name;
    const char* Surface;
};
constexpr Element Elements[] = {{"ice", "Ice"}, {"oil", "Oil"}, {"mud", "Grass"}};

constexpr float Middle = 3.4f, HalfWidth = 2.9f;  // metres from the road's centre, and of the patch
constexpr float Inside = 0.55f;                   // of its half width; from there it runs out into the road
constexpr float Above = 0.03f;                    // the road
constexpr float From = 0.25f, To = 0.75f;         // of its segment
constexpr int Steps = 28;

// The road is straight between its cuts: a patch on the curve itself would sink into it.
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

// Longer than wide, with an uneven shore that runs out into the road.
std::shared_ptr<const Mesh> MakePatch(const RoadTop& road, const Element& element, float middle, float above,
                                      Vector2 span) {
    auto mesh = std::make_shared<Mesh>();
    mesh->Begin(std::string(element.Name));
    constexpr float Across[] = {-1, -Inside, Inside, 1};
    constexpr auto Wide = static_cast<std::uint32_t>(std::size(Across));
    for (int i = 0; i <= Steps; ++i) {
        const float t = static_cast<float>(i) / Steps, round = std::sin(t * Pi);
        const float half = HalfWidth * std::pow(std::clamp(round, 0.01f, 1.0f), 0.4f);
        for (const float x : Across) {
            const float shore = 0.88f + 0.12f * std::sin(x < 0 ? t * 17 : t * 13 + 2);
            Vertex vertex = road.At(Lerp(span.X, span.Y, t), middle + half * shore * x, above);
            vertex.Color = PackColor(Color{}.WithAlpha(std::abs(x) < 1 ? SmoothStep(0, 1, round * 3) : 0));
            mesh->Add(vertex);
        }
        const auto count = static_cast<std::uint32_t>(mesh->Vertices.size());
        for (std::uint32_t k = count - Wide; i > 0 && k + 1 < count; ++k) {
            mesh->Triangle(k - Wide, k, k + 1);
            mesh->Triangle(k - Wide, k + 1, k + 1 - Wide);
        }
    }
    return mesh;
}

}  // namespace

void SideElementGenerator::Execute(Track& track) {
    const Spline* center = track.CenterLine();
    const auto& segments = track.Data.TrackSegmentDatas;
    const auto elementOf = [](const TrackSegment& segment) {
        return std::ranges::find(Elements, Property(segment, "element", "none"), &Element::Name);
    };
    if (!center || std::ranges::all_of(segments, [&](auto& s) { return elementOf(s) == std::end(Elements); })) return;

    const auto* lofts = Builder()->Owner().GetInChildren<TrackLoftGenerator>(true);
    const float above = Above + (lofts ? lofts->OffsetY : 0);
    const RoadTop road(*center);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const auto element = elementOf(segments[i]);
        if (element == std::end(Elements)) continue;
        const float start = center->StartOf(i), length = center->StartOf(i + 1) - start;
        const float middle = Property(segments[i], "elementSide", 0) % 2 != 0 ? -Middle : Middle;
        const auto mesh = MakePatch(road, *element, middle, above, {start + length * From, start + length * To});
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
