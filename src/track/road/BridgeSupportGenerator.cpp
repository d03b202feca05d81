#include "track/road/BridgeSupportGenerator.h"

#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"
#include "track/scenery/SceneryBatch.h"

namespace vexa {

void BridgeSupportGenerator::Execute(Track& track) {
    const Ground& ground = Ground::Of(track);
    SceneryBatch& batch = SceneryBatch::Of(track);
    constexpr float Margin = 5;  // metres from a pillar to the edge of a road below
    float lastPillar = -Step;    // metres along the road
    const std::vector<RoadMap::Cut>& cuts = ground.Road().Cuts();
    for (std::size_t i = 1; i + 1 < cuts.size(); ++i) {
        const RoadMap::Cut& cut = cuts[i];
        const Vector3 at = cut.Frame.Position;
        // The list holds one road after the other, and the distance begins at 0 on each.
        const bool isFirstOfRoad = cuts[i - 1].Distance > cut.Distance;
        const bool isLastOfRoad = cuts[i + 1].Distance < cut.Distance;
        if (isFirstOfRoad) lastPillar = -Step;
        if (isFirstOfRoad || isLastOfRoad) continue;   // half of the pillar would stick out
        const bool isTooLow = cut.Gap < LowestBridge;  // or no bridge at all
        const bool isNearLastPillar = std::abs(cut.Distance - lastPillar) < Step;
        if (isTooLow || isNearLastPillar) continue;
        // `DistanceOnLand` ignores bridges. So it doesn't find the bridge that the pillar carries, only roads below it.
        const bool isOnRoadBelow = ground.Road().At(at.X, at.Z).DistanceOnLand < track.RoadWidth / 2 + Margin;
        if (isOnRoadBelow || ground.IsSteep(at.X, at.Z)) continue;
        lastPillar = cut.Distance;
        const Vector3 along{cut.Frame.Forward.X, 0, cut.Frame.Forward.Z};
        batch.Add(Model, Matrix4::Transform(at, Quaternion::LookRotation(along), {1, 1, 1}), *track.TrackBuilder);
    }
}

static RegisterComponent<BridgeSupportGenerator> registered("BridgeSupportGenerator");

}  // namespace vexa
