/*
 * Gives a piece of scenery its mesh and a simpler level for far views, after moving it to the
 * land's height if it stands on the ground; its X and Z stay as they are.
 */
#include "track/SceneryPiece.h"

#include "engine/graphics/MeshRenderer.h"
#include "track/Ground.h"
#include "track/SceneryModel.h"
#include "track/Track.h"
#include "track/TrackBuilder.h"

namespace vexa {

void SceneryPiece::Initialize(Track& track) {
    if (StandsOnGround) {
        Vector3 at = Owner().Position();
        at.Y = Ground::Of(track).Height(at.X, at.Z);
        Owner().SetPosition(at);
    }
    const SceneryModel& model = SceneryModel::Get(Model, *track.TrackBuilder);
    auto& renderer = Owner().GetOrAdd<MeshRenderer>();
    renderer.SetMesh(model.Shape);
    renderer.AddLevel(150, model.FarShape);
}

static RegisterComponent<SceneryPiece> registered("SceneryPiece");

}  // namespace vexa
