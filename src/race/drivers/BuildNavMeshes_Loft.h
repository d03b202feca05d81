#pragma once

#include "engine/shapes/Spline.h"
#include "race/drivers/BuildNavMeshesBase.h"

namespace vexa {

class Drv_AICarController;
class Drv_AIWaypointsContainer;
class PrebakedNavMesh;

// Gives the AI drivers of a race their map and routes. BuildNavMesh calls SetUp when the track template brings both,
// and otherwise BuildFromAIPath, which makes what is missing.
class BuildNavMeshes_Loft : public BuildNavMeshesBase {
public:
    // The distance between two points of a route, as a fraction of the path's length.
    float AlternativePathEvaluationStep = 0.03f;

    void BuildNavMesh(Track& track) override;
    void SetUp(Track& track, const PrebakedNavMesh& prebaked);
    void BuildFromAIPath(Track& track);

    // A new route through every step-th point; it replaces the driver's old one.
    static Drv_AIWaypointsContainer& BuildWaypointContainerFromPts(Drv_AICarController& driver,
                                                                   const std::vector<Vector3>& points, int step);

    static void Describe(auto& type) {
        BuildNavMeshesBase::Describe(type);
        type.Field("AlternativePathEvaluationStep", &BuildNavMeshes_Loft::AlternativePathEvaluationStep);
    }

private:
    void MapRoad(Track& track, const Object& road) const;
    // Points on the road below the path.
    std::vector<Vector3> PointsAlong(const SplineShape& path, Collider& road) const;
};

}  // namespace vexa
