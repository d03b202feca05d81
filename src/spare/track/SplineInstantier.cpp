#include "spare/track/SplineInstantier.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/shapes/Loft.h"
#include "track/build/Track.h"

namespace vexa {

Object* SplineInstantier::InstantiateSpline(Object& parent, const Track& track) {
    const Spline* road = track.CenterLine();
    if (!road) return nullptr;
    const float side = track.RoadWidth / 2;
    const auto line = std::make_shared<Mesh>();
    constexpr float start = 0, wholeRoad = 1;
    // A strip as wide as the road, without its bank.
    BuildLoft(CutSpline(*road, start, wholeRoad), {.Section = {{-side, 0}, {side, 0}}, .Level = true}, start, *line);
    Object& made = Object::Create("TrackSpline", &parent);
    _line = &made.Add<MeshRenderer>();
    _line->SetMesh(line);
    return &made;
}

float SplineInstantier::GetMeshRadius() const { return _line ? Length(_line->GetBounds().Size()) / 2 : 0; }

}  // namespace vexa
