#include "engine/physics/Seams.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>

namespace engine {

namespace {

// Copies a triangle and its neighbours into a small mesh. There the physics library finds out at which angles they
// meet. The library always works through all triangles of a mesh, which would take long for a whole track.
struct Neighbourhood : btTriangleCallback {
    int Wanted = 0;  // the triangle's number in the whole mesh
    int Own = -1;    // the triangle's number in Mesh
    btTriangleMesh Mesh;

    void processTriangle(btVector3* corners, int, int index) override {
        if (index == Wanted) Own = Mesh.getNumTriangles();
        Mesh.addTriangle(corners[0], corners[1], corners[2]);
    }
};

}  // namespace

Seams::Seams(btBvhTriangleMeshShape& shape, int triangles)
    : _shape(shape), _isKnown(static_cast<std::size_t>(triangles)) {
    shape.setTriangleInfoMap(this);
}

void Seams::Find(const btTriangleShape& triangle, int index) {
    _isKnown[static_cast<std::size_t>(index)] = true;
    btVector3 least = triangle.m_vertices1[0], most = least;
    for (const btVector3& corner : triangle.m_vertices1) least.setMin(corner), most.setMax(corner);
    Neighbourhood around;
    around.Wanted = index;
    _shape.processAllTriangles(&around, least, most);
    if (around.Own < 0) return;
    btBvhTriangleMeshShape patch(&around.Mesh, true);
    btTriangleInfoMap found;
    btGenerateInternalEdgeInfo(&patch, &found);
    if (const btTriangleInfo* edges = found.find(around.Own)) insert(index, *edges);
}

void Seams::Smooth(btManifoldPoint& point, const btCollisionObjectWrapper& triangle, int index,
                   const btCollisionObjectWrapper& other) {
    const btCollisionShape& whole = *triangle.getCollisionObject()->getCollisionShape();
    if (whole.getShapeType() != TRIANGLE_MESH_SHAPE_PROXYTYPE) return;
    auto& mesh = const_cast<btBvhTriangleMeshShape&>(static_cast<const btBvhTriangleMeshShape&>(whole));
    auto* seams = static_cast<Seams*>(mesh.getTriangleInfoMap());
    if (!seams) return;
    if (!seams->_isKnown[static_cast<std::size_t>(index)])
        seams->Find(*static_cast<const btTriangleShape*>(triangle.getCollisionShape()), index);
    // Without this, bodies would catch on the edges between triangles.
    btAdjustInternalEdgeContacts(point, &triangle, &other, 0, index);
}

}  // namespace engine
