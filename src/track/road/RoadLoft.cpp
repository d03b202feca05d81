#include "track/road/RoadLoft.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Window.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "track/build/TrackBuilder.h"
#include "track/road/RoadSweep.h"

namespace vexa {

// Some layers have the colour "cover" at the edge of the road. Replaces it by the colour of the sand or snow that the
// wind has left there, or else by the colour of the verge.
static RoadLayer WithCover(RoadLayer layer, const RoadWear& wear) {
    const bool hasSandOrSnow = wear.Cover > 0 && wear.Flakes <= 0;  // with Flakes, leaves cover the road
    for (SectionPoint& point : layer.Section)
        if (point.Color == "cover") point.Color = hasSandOrSnow ? wear.CoverColor : "verge";
    return layer;
}

void RoadLoft::Build(const TrackBuilder& theme) {
    if (!Path) Path = Owner().Get<SplineShape>();
    if (!Path || Path->Splines.empty()) return;
    RoadSweep sweep(Path->Splines.front(), Start, Length, Bridges, Mouths, Inset);
    // The track editor shows the road on a board, with layers of its own.
    const bool usesBoardLayers = theme.Mode() == ObjectMode::Edit && !BoardLayers.empty();
    for (const RoadLayer& layer : usesBoardLayers ? BoardLayers : Layers) sweep.Add(WithCover(layer, Wear), theme);
    Show(sweep, theme, usesBoardLayers);
    MakeSolid(sweep);
}

void RoadLoft::Show(const RoadSweep& sweep, const TrackBuilder& theme, bool usesBoardLayers) {
    for (const auto* pieces : {&sweep.Shadowless, &sweep.Shown}) {
        for (const auto& mesh : *pieces) {
            if (mesh->Indices.empty()) continue;
            mesh->MergeParts();
            auto& piece = Object::Create("Road piece", &Owner()).Add<MeshRenderer>();
            piece.CastsShadow = pieces != &sweep.Shadowless;
            piece.SetMesh(mesh);
            if (Window::IsOpen() && !usesBoardLayers) piece.SetMaterial("track-road", WornRoad(Wear, theme));
        }
    }
}

void RoadLoft::MakeSolid(const RoadSweep& sweep) {
    const ElementLoft* element = Owner().Get<ElementLoft>();  // its PhysicsMaterial is the surface of the road itself
    for (const auto& [ground, mesh] : sweep.Felt) {
        const bool isRoad = element && ground.Surface == element->PhysicsMaterial && !ground.IsWall;
        // The road's collider stands on the RoadLoft's own object. Each other collider gets a new object.
        Object& holder = isRoad ? Owner() : Object::Create(ground.Surface, &Owner());
        holder.SetLayer(Physics::Layer(ground.IsWall ? "LevelObjectCollider" : "Track"));
        auto& collider = holder.Add<MeshCollider>();
        collider.SetSurface(&Surface::Named(ground.Surface));
        collider.IsSmooth = ground.IsWall;
        collider.SetMesh(mesh);
        if (isRoad) _ground = mesh;
    }
}

static RegisterComponent<ElementLoft> registeredElement("ElementLoft");
static RegisterComponent<RoadLoft> registeredLoft("RoadLoft");

}  // namespace vexa
