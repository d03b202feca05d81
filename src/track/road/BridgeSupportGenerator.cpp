#include "track/road/BridgeSupportGenerator.h"

#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryBatch.h"

namespace vexa {

void BridgeSupportGenerator::Execute(Track& track) {
    const Ground& ground = Ground::Of(track);
    SceneryBatch& batch = SceneryBatch::Of(track);
    float last = -Step;
    for (const RoadMap::Cut& cut : ground.Road().Cuts()) {
        const Vector3 at = cut.Frame.Position;
        if (cut.Gap < LowestBridge || cut.Distance - last < Step) continue;
        if (ground.Road().At(at.X, at.Z).GroundRoad < track.RoadWidth / 2 + 5) continue;
        last = cut.Distance;
        const Vector3 along{cut.Frame.Forward.X, 0, cut.Frame.Forward.Z};
        batch.Add(Model, Matrix4::Transform(at, Quaternion::LookRotation(along), {1, 1, 1}), *track.TrackBuilder);
    }
}

static RegisterComponent<BridgeSupportGenerator> registered("BridgeSupportGenerator");

}  // namespace vexa
