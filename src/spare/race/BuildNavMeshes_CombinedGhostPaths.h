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

    // Returns places where the recorded car was. Takes every `step`-th point of the recording, and then leaves out the
    // first `skip` points of those that it has taken.
    static std::vector<Vector3> GetGhostPoints(const Data3D& data, int step, int skip);
    // Makes the road as a slab along the path, one metre thick. The slab stands upright, in the plane of X and Y.
    Mesh CreateMeshFromPathData(const Polygon& path) const;
    // Makes an object of the upright slab, and turns it so that it lies flat.
    static Object& BuildObjectFromMesh(std::shared_ptr<const Mesh> mesh);
};

}  // namespace vexa
