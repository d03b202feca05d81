#include "track/road/SideElementGenerator.h"

#include <algorithm>

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/shapes/Loft.h"
#include "track/build/Track.h"

namespace vexa {

namespace {

struct Element {
    std::string_view Name;
    const char* Color;
    const char* Surface;
};
constexpr Element Elements[] = {
    {"ice", "#BFE9F8", "Ice"}, {"oil", "#2A2634", "WetTarmac"}, {"mud", "#7A5638", "Grass"}};

constexpr float Edge = 6.2f, Middle = 0.6f, Above = 0.03f;  // metres
constexpr float From = 0.25f, To = 0.75f;                   // of its segment

}  // namespace

void SideElementGenerator::Execute(Track& track) {
    const Spline* center = track.CenterLine();
    const auto& segments = track.Data.TrackSegmentDatas;
    for (std::size_t i = 0; center && i < segments.size(); ++i) {
        const auto element = std::ranges::find(Elements, Property(segments[i], "element", "none"), &Element::Name);
        if (element == std::end(Elements)) continue;
        const float start = center->StartOf(i), length = center->StartOf(i + 1) - start;
        const bool isLeft = Property(segments[i], "elementSide", 0) % 2 != 0;
        LoftLayer layer;
        layer.Material = "scenery";
        const std::uint32_t color = PackColor(Color::Hex(element->Color));
        layer.Section = {{isLeft ? -Edge : Middle, Above, color}, {isLeft ? -Middle : Edge, Above, color}};
        const auto cuts = CutSpline(*center, start + length * From, length * (To - From));
        auto mesh = std::make_shared<Mesh>();
        if (cuts.size() > 1) BuildLoft(cuts, layer, 0, *mesh);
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
