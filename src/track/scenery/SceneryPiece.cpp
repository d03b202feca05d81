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
        // On a slope, one side of a wide model would hang in the air. So the model is lowered until no gap is left
        // below.
        if (!isEdited) Owner().SetPosition(at - Vector3::Up * model.GapBelow(Owner().World(), Ground::Of(track)));
    }
    if (isEdited) return ShowOnBoard(model);
    auto& renderer = Owner().GetOrAdd<MeshRenderer>();
    renderer.CastsShadow = CastsShadow;
    renderer.SetMesh(model.Shape);
    renderer.AddLevel(model.FarFrom, model.FarShape);
}

// The track editor shows its board from far above, and a tree would only be a dot there. So the model is enlarged until
// it fills the space that its object takes up on the track, but at most `Largest` times. `Size` is that space's radius.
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
