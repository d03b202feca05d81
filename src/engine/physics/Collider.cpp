#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionShapes/btConvexPointCloudShape.h>
#include <BulletCollision/CollisionShapes/btShapeHull.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include "engine/Template.h"
#include "engine/physics/PhysicsWorld.h"

namespace engine {

static RegisterComponent<BoxCollider> registeredBox("BoxCollider");
static RegisterComponent<SphereCollider> registeredSphere("SphereCollider");
static RegisterComponent<CapsuleCollider> registeredCapsule("CapsuleCollider");
static RegisterComponent<MeshCollider> registeredMesh("MeshCollider");

Collider::Collider() : _place(std::make_unique<ColliderPlace>()) {}

Collider::~Collider() { PhysicsWorld::Instance().Remove(*this); }

void Collider::OnCreated() {
    if (!SurfaceName.empty()) _surface = &Surface::Named(SurfaceName);
}

void Collider::OnEnabled() { PhysicsWorld::Instance().Add(*this); }

void Collider::OnDisabled() { PhysicsWorld::Instance().Remove(*this); }

void Collider::OnDestroyed() { PhysicsWorld::Instance().Remove(*this); }

void Collider::SetSurface(const Surface* surface) {
    _surface = surface;
    if (_place->InWorld) Rebuild();
}

void Collider::SetTrigger(bool trigger) {
    if (IsTrigger == trigger) return;
    const bool inWorld = _place->InWorld;
    if (inWorld) PhysicsWorld::Instance().Remove(*this);
    IsTrigger = trigger;
    _place->Shape.reset();
    if (inWorld) PhysicsWorld::Instance().Add(*this);
}

void Collider::Rebuild() {
    const bool inWorld = _place->InWorld;
    if (inWorld) PhysicsWorld::Instance().Remove(*this);
    _place->Shape.reset();
    _place->Faces.clear();
    if (inWorld) PhysicsWorld::Instance().Add(*this);
}

Bounds Collider::WorldBounds() const {
    PhysicsWorld::Instance().Refresh();
    Bounds bounds;
    if (!_place->Shape) return bounds;
    bounds.Add(FromBullet(_place->Min));
    bounds.Add(FromBullet(_place->Max));
    return bounds;
}

Vector3 Collider::ClosestPoint(Vector3 p) const {
    const Bounds bounds = WorldBounds();
    const auto clamped = [&] {
        return Vector3{std::clamp(p.X, bounds.Min.X, bounds.Max.X), std::clamp(p.Y, bounds.Min.Y, bounds.Max.Y),
                       std::clamp(p.Z, bounds.Min.Z, bounds.Max.Z)};
    };
    if (bounds.IsEmpty() || !_place->Shape->isConvex()) return clamped();
    btTransform transform;
    PhysicsWorld::Place(const_cast<Collider&>(*this), transform);
    const btSphereShape point(0.001f);
    btGjkEpaSolver2::sResults results;
    const bool apart =
        btGjkEpaSolver2::Distance(static_cast<const btConvexShape*>(_place->Shape.get()), transform, &point,
                                  btTransform(btQuaternion::getIdentity(), ToBullet(p)), btVector3(1, 0, 0), results);
    return apart ? FromBullet(results.witnesses[0]) : p;
}

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(Vector3 scale) {
    const Vector3 half = Size * scale * 0.5f;
    return std::make_unique<btBoxShape>(btVector3(std::abs(half.X), std::abs(half.Y), std::abs(half.Z)));
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(Vector3 scale) {
    return std::make_unique<btSphereShape>(Radius * std::max({scale.X, scale.Y, scale.Z}));
}

std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape(Vector3 scale) {
    const float radius = Radius * std::max(scale.X, scale.Z);
    return std::make_unique<btCapsuleShape>(radius, std::max(0.0f, Height * scale.Y - 2 * radius));
}

void MeshCollider::SetMesh(std::shared_ptr<const Mesh> mesh, bool convex) {
    Source = std::move(mesh);
    Convex = convex;
    Rebuild();
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(Vector3 scale) {
    if (!Source || Source->Indices.size() < 3) return nullptr;
    ColliderPlace& place = GetPlace();
    place.Points.clear();
    for (const Vertex& vertex : Source->Vertices) place.Points.push_back(vertex.Position * scale);
    if (Convex || IsTrigger || AttachedBody()) {
        auto hull = std::make_unique<btConvexHullShape>(&place.Points[0].X, static_cast<int>(place.Points.size()),
                                                        static_cast<int>(sizeof(Vector3)));
        hull->optimizeConvexHull();
        hull->setMargin(0.01f);
        return hull;
    }
    place.Indices.assign(Source->Indices.begin(), Source->Indices.end());
    place.Triangles = std::make_unique<btTriangleIndexVertexArray>(
        static_cast<int>(place.Indices.size() / 3), place.Indices.data(), static_cast<int>(3 * sizeof(int)),
        static_cast<int>(place.Points.size()), &place.Points[0].X, static_cast<int>(sizeof(Vector3)));
    auto shape = std::make_unique<btBvhTriangleMeshShape>(place.Triangles.get(), true);
    // Lets bodies slide over the seams between triangles.
    place.Edges = std::make_unique<btTriangleInfoMap>();
    btGenerateInternalEdgeInfo(shape.get(), place.Edges.get());
    return shape;
}

}  // namespace engine
