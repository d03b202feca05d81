#pragma once

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <btBulletCollisionCommon.h>

#include <vector>

namespace engine {

// How the triangles of a fixed mesh meet their neighbours: what lets bodies slide over the seams between them. Few
// triangles are ever touched, so each is looked at when that first happens.
class Seams : btTriangleInfoMap {
public:
    Seams(btBvhTriangleMeshShape& shape, int triangles);

    // Turns a contact with triangle number `index` of a mesh away from the mesh's inner edges, if the mesh has Seams.
    static void Smooth(btManifoldPoint& point, const btCollisionObjectWrapper& triangle, int index,
                       const btCollisionObjectWrapper& other);

private:
    // Finds how the triangle meets its neighbours.
    void Find(const btTriangleShape& triangle, int index);

    btBvhTriangleMeshShape& _shape;
    std::vector<bool> _isKnown;
};

}  // namespace engine
