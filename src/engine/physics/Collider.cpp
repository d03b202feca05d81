#include "engine/physics/Collider.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<BoxCollider> registeredBox("BoxCollider");
static RegisterComponent<SphereCollider> registeredSphere("SphereCollider");
static RegisterComponent<MeshCollider> registeredMesh("MeshCollider");

Collider::Collider() : _state(std::make_unique<ColliderState>()) {}

Collider::~Collider() { PhysicsWorld::Instance().Remove(*this); }

void Collider::OnCreated() {
    if (!SurfaceName.empty()) _surface = &Surface::Named(SurfaceName);
}

void Collider::OnEnabled() { PhysicsWorld::Instance().Add(*this); }

void Collider::OnDisabled() { PhysicsWorld::Instance().Remove(*this); }

void Collider::SetSurface(const Surface* surface) {
    _surface = surface;
    if (_state->InWorld) Rebuild();  // the library learns the friction together with the shape
}

void Collider::SetTrigger(bool trigger) {
    if (IsTrigger == trigger) return;
    const bool inWorld = _state->InWorld;
    if (inWorld) PhysicsWorld::Instance().Remove(*this);  // before IsTrigger changes: triggers are in another list
    IsTrigger = trigger;
    Rebuild();
    if (inWorld) PhysicsWorld::Instance().Add(*this);
}

// Drops the shape. PhysicsWorld makes it again when it next needs it.
void Collider::Rebuild() {
    const bool inWorld = _state->InWorld;
    if (inWorld) PhysicsWorld::Instance().Remove(*this);
    _state->MeshSeams.reset();
    _state->Shape.reset();
    _state->Faces.clear();
    if (inWorld) PhysicsWorld::Instance().Add(*this);
}

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(Vector3 scale) {
    const Vector3 half = Size * scale * 0.5f;
    return std::make_unique<btBoxShape>(btVector3(std::abs(half.X), std::abs(half.Y), std::abs(half.Z)));
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(Vector3 scale) {
    return std::make_unique<btSphereShape>(Radius * std::max({scale.X, scale.Y, scale.Z}));
}

void MeshCollider::SetMesh(std::shared_ptr<const Mesh> mesh, bool convex) {
    Source = std::move(mesh);
    Convex = convex;
    Rebuild();
}

static std::unique_ptr<btCollisionShape> MakeHull(const std::vector<Vector3>& points) {
    auto hull = std::make_unique<btConvexHullShape>(&points[0].X, static_cast<int>(points.size()),
                                                    static_cast<int>(sizeof(Vector3)));
    hull->optimizeConvexHull();
    hull->setMargin(0.01f);  // metres that the library adds around the hull; 0.04 by default
    return hull;
}

// The shape reads the points and indices of `state` as long as it lives.
static std::unique_ptr<btBvhTriangleMeshShape> MakeTriangles(ColliderState& state) {
    state.Triangles = std::make_unique<btTriangleIndexVertexArray>(
        static_cast<int>(state.Indices.size() / 3), state.Indices.data(), static_cast<int>(3 * sizeof(int)),
        static_cast<int>(state.Points.size()), &state.Points[0].X, static_cast<int>(sizeof(Vector3)));
    constexpr bool compressed = true;
    return std::make_unique<btBvhTriangleMeshShape>(state.Triangles.get(), compressed);
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(Vector3 scale) {
    if (!Source || Source->Indices.size() < 3) return nullptr;
    ColliderState& state = GetState();
    state.Points.clear();
    for (const Vertex& vertex : Source->Vertices) state.Points.push_back(vertex.Position * scale);
    // In the library, a shape of single triangles can't move with a body, and has no inside that a trigger could watch.
    const bool needsHull = AttachedBody() || IsTrigger;
    if (Convex || needsHull) return MakeHull(state.Points);

    state.Indices.assign(Source->Indices.begin(), Source->Indices.end());
    auto shape = MakeTriangles(state);
    // Seams let bodies slide from triangle to triangle without catching on the edges. A smooth wall needs none: it
    // pushes bodies only away from its faces.
    if (!IsSmooth) state.MeshSeams.emplace(*shape, static_cast<int>(state.Indices.size() / 3));
    return shape;
}

}  // namespace engine
