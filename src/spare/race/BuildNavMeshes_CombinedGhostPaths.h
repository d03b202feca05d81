#pragma once

#include "engine/shapes/Polygon.h"
#include "protocol/GhostData.h"
#include "race/drivers/BuildNavMeshesBase.h"

namespace vexa {

// Makes a road out of the lines that recorded cars have driven.
class BuildNavMeshes_CombinedGhostPaths : public BuildNavMeshesBase {
public:
    float PathWidth = 8;  // metres on each side
    JoinKind JoinType = JoinKind::Square;
    EndKind EndType = EndKind::ClosedPolygon;
    double MiterLimit = 2;  // how far a corner may stick out, in path widths; only for JoinKind::Miter

    // Where the recorded car was: every step-th point of the recording, except the first `skip` of these.
    static std::vector<Vector3> GetGhostPoints(const Data3D& data, int step, int skip);
    // An upright slab along the path, one metre thick.
    Mesh CreateMeshFromPathData(const Polygon& path) const;
    // Lays such a slab flat on the ground, as an object.
    static Object& BuildObjectFromMesh(std::shared_ptr<const Mesh> mesh);
};

}  // namespace vexa
