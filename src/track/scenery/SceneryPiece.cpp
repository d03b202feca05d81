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
// it is as wide as the space that its object takes up on the track, but at most `Largest` times.
void SceneryPiece::ShowOnBoard(const SceneryModel& model) {
    constexpr float Largest = 2.2f;
    float scale = 1;
    const auto* object = Owner().Get<ObjectOnTrack>();
    if (StandsOnGround && object) {
        const float spaceWidth = object->Size * 2;  // Size is a radius
        const Vector3 modelSize = model.Shape->GetBounds().Size();
        const float modelWidth = std::max({modelSize.X, modelSize.Z, 0.1f});
        scale = std::clamp(spaceWidth / modelWidth, 1.0f, Largest);
    }
    Object& shown = Object::Create("Model", &Owner());
    shown.SetLocalScale({scale, scale, scale});
    shown.Add<MeshRenderer>().SetMesh(model.Shape);
    // Smoke would hide the roads below it.
    if (Particles* smoke = Owner().GetInChildren<Particles>()) smoke->Owner().SetActive(false);
}

static RegisterComponent<SceneryPiece> registered("SceneryPiece");

}  // namespace vexa
