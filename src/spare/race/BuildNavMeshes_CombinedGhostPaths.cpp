/*
 * Turns a driven line into a road object in separate steps, which the caller has to chain.
 * GetGhostPoints thins the recording, CreateMeshFromPathData widens a path into a slab, and
 * BuildObjectFromMesh puts that slab into the scene.
 */
#include "spare/race/BuildNavMeshes_CombinedGhostPaths.h"

#include <algorithm>

#include "engine/graphics/MeshRenderer.h"
#include "spare/race/MeshCreator.h"

namespace vexa {

static RegisterComponent<BuildNavMeshes_CombinedGhostPaths> registered("BuildNavMeshes_CombinedGhostPaths");

// Takes every `step`-th point, and leaves out the first `skip` of these.
std::vector<Vector3> BuildNavMeshes_CombinedGhostPaths::GetGhostPoints(const Data3D& data, int step, int skip) {
    std::vector<Vector3> points;
    const auto stride = static_cast<std::size_t>(std::max(step, 1));
    // With step 5 and skip 2, this starts at index 10 and goes on with 15 and 20. A step below 1
    // counts as 1, a negative skip as 0. If the start is past the end, the result is empty.
    for (std::size_t i = stride * static_cast<std::size_t>(std::max(skip, 0)); i < data.Points.size(); i += stride)
        points.push_back(data.Points[i].Position());
    return points;
}

Mesh BuildNavMeshes_CombinedGhostPaths::CreateMeshFromPathData(const Polygon& path) const {
    std::vector<MeshCreator::Outline> outlines;
    for (const Polygon& polygon : OffsetPolygon(path, PathWidth, JoinType, EndType, MiterLimit)) {
        MeshCreator::Outline& outline = outlines.emplace_back();
        for (const IntPoint& point : polygon)
            outline.push_back({static_cast<float>(point.X), static_cast<float>(point.Y)});
    }
    const Mesh flat = MeshCreator::Create(MeshCreator::CreateSimplifiedShapes(outlines));
    // Half a metre to either side of z = 0, so once turned, the slab's middle lies at the object's
    // own height.
    return MeshCreator::ExtrudeMesh(flat, {0, 0, -0.5f}, {0, 0, 0.5f});
}

Object& BuildNavMeshes_CombinedGhostPaths::BuildObjectFromMesh(std::shared_ptr<const Mesh> mesh) {
    Object& object = Object::Create("NavMesh");
    object.Add<MeshRenderer>().SetMesh(std::move(mesh));
    object.SetRotation(Quaternion::Euler(90, 0, 0));  // from the upright plane of x and y onto the ground
    return object;
}

}  // namespace vexa
