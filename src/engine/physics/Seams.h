#pragma once

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <btBulletCollisionCommon.h>

#include <vector>

namespace engine {

// The angles at which the triangles of a fixed mesh meet their neighbours. The physics needs them to let bodies slide
// over the seams between triangles. Few triangles are ever touched, so the angles of a triangle are found when a body
// first touches it.
class Seams : btTriangleInfoMap {
public:
    Seams(btBvhTriangleMeshShape& shape, int triangles);

    // Corrects a contact with triangle number `index` of a mesh, so that the body doesn't catch on an edge between two
    // triangles. Does nothing when the mesh has no Seams.
    static void Smooth(btManifoldPoint& point, const btCollisionObjectWrapper& triangle, int index,
                       const btCollisionObjectWrapper& other);

private:
    // Finds how the triangle meets its neighbours.
    void Find(const btTriangleShape& triangle, int index);

    btBvhTriangleMeshShape& _shape;
    std::vector<bool> _isKnown;
};

}  // namespace engine
