/*
 * Builds a strip of mesh along the whole centre line of a track and shows it on a new child of the
 * given object. The renderer is remembered, so that the radius can be measured afterwards.
 */
#include "spare/track/SplineInstantier.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/shapes/Loft.h"
#include "track/build/Track.h"

namespace vexa {

Object* SplineInstantier::InstantiateSpline(Object& parent, const Track& track) {
    const Spline* road = track.CenterLine();
    if (!road) return nullptr;
    // The section reaches this far to each side of the centre line: a road 10 metres wide gives -5
    // to 5.
    const float side = track.RoadWidth / 2;
    const auto line = std::make_shared<Mesh>();
    constexpr float start = 0, wholeLength = 1;  // as fractions of the road's length
    const std::vector<SplineFrame> cuts = CutSpline(*road, start, wholeLength);
    const LoftLayer strip{.Section = {{-side, 0}, {side, 0}}, .Level = true};  // as wide as the road, without its bank
    constexpr float metresToFirstCut = 0;
    BuildLoft(cuts, strip, metresToFirstCut, *line);
    Object& made = Object::Create("TrackSpline", &parent);
    _line = &made.Add<MeshRenderer>();
    _line->SetMesh(line);
    return &made;
}

// A box of 6 by 0 by 8 has a diagonal of 10, so its radius is 5.
float SplineInstantier::GetMeshRadius() const { return _line ? Length(_line->GetBounds().Size()) / 2 : 0; }

}  // namespace vexa
