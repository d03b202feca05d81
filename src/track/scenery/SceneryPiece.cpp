#include "track/scenery/SceneryPiece.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/physics/Collider.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {

void SceneryPiece::Initialize(Track& track) {
    if (!track.TrackBuilder->IsSeen && !Owner().GetInChildren<Collider>(InactiveToo)) return;  // neither seen nor hit
    const bool isEdited = track.TrackBuilder->Mode() == ObjectMode::Edit;
    const SceneryModel& model = SceneryModel::Get(Model, *track.TrackBuilder);
    if (StandsOnGround) {
        Vector3 at = Owner().Position();
        at.Y = isEdited ? 0 : Ground::Of(track).BuiltHeight(at.X, at.Z);
        Owner().SetPosition(at);
        // On a slope, a wide thing is sunk until its foot lies in the ground.
        if (!isEdited) Owner().SetPosition(at - Vector3::Up * model.GapBelow(Owner().World(), Ground::Of(track)));
    }
    if (isEdited) return ShowOnBoard(model);
    auto& renderer = Owner().GetOrAdd<MeshRenderer>();
    renderer.CastsShadow = CastsShadow;
    renderer.SetMesh(model.Shape);
    renderer.AddLevel(model.FarFrom, model.FarShape);
}

// The editor's board is seen from far above, where a tree would be a dot: it grows until it fills its place.
void SceneryPiece::ShowOnBoard(const SceneryModel& model) {
    constexpr float Largest = 2.2f;
    const auto* object = Owner().Get<ObjectOnTrack>();
    const Vector3 size = model.Shape->GetBounds().Size();
    const float width = std::max({size.X, size.Z, 0.1f});
    const float scale = StandsOnGround && object ? std::clamp(object->Size * 2 / width, 1.0f, Largest) : 1;
    Object& shown = Object::Create("Model", &Owner());
    shown.SetLocalScale({scale, scale, scale});
    shown.Add<MeshRenderer>().SetMesh(model.Shape);
    // Smoke would hide the roads below it.
    if (Particles* smoke = Owner().GetInChildren<Particles>()) smoke->Owner().SetActive(false);
}

static RegisterComponent<SceneryPiece> registered("SceneryPiece");

}  // namespace vexa
