#include "track/scenery/SceneryPiece.h"

#include "engine/graphics/MeshRenderer.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {

void SceneryPiece::Initialize(Track& track) {
    if (StandsOnGround) {
        Vector3 at = Owner().Position();
        const bool isLevel = track.TrackBuilder->Mode() == ObjectMode::Edit;
        at.Y = isLevel ? 0 : Ground::Of(track).Height(at.X, at.Z);
        Owner().SetPosition(at);
    }
    const SceneryModel& model = SceneryModel::Get(Model, *track.TrackBuilder);
    auto& renderer = Owner().GetOrAdd<MeshRenderer>();
    renderer.SetMesh(model.Shape);
    renderer.AddLevel(150, model.FarShape);
}

static RegisterComponent<SceneryPiece> registered("SceneryPiece");

}  // namespace vexa
