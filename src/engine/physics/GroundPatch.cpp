#include "engine/physics/GroundPatch.h"

#include <BulletCollision/CollisionShapes/btShapeHull.h>

#include <algorithm>
#include <array>

#include "engine/base/Require.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Object.h"

namespace engine {

// A car casts many short rays at the ground in each step. So its GroundPatch first gathers the triangles near the car,
// here called faces, and then tries the rays on these alone.
//
// The fixed world is made of the colliders without a body, which never move. Their faces are gathered in a box that is
// larger than needed, and serve until the car leaves it. The faces of bodies are gathered anew in each step.
static constexpr float Margin = 2.5f;  // metres by which the box is larger on each side

namespace {

// Three for each face, clockwise seen from its front.
using Corners = std::vector<btVector3>;

Corners FacesOfConvex(const btConvexShape& shape) {
    btShapeHull hull(&shape);
    hull.buildHull(shape.getMargin());
    Corners corners;
    for (int i = 0; i + 2 < hull.numIndices(); i += 3) {
        btVector3 a = hull.getVertexPointer()[hull.getIndexPointer()[i]];
        btVector3 b = hull.getVertexPointer()[hull.getIndexPointer()[i + 1]];
        btVector3 c = hull.getVertexPointer()[hull.getIndexPointer()[i + 2]];
        const bool looksInwards = (b - a).cross(c - a).dot(a + b + c) < 0;
        if (looksInwards) std::swap(b, c);
        corners.insert(corners.end(), {a, b, c});
    }
    return corners;
}

Corners FacesOfBox(const btBoxShape& box) {
    const btVector3 h = box.getHalfExtentsWithMargin();
    Corners corners;
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0f, 1.0f}) {
            btVector3 center(0, 0, 0), u(0, 0, 0), v(0, 0, 0);
            center[axis] = side * h[axis];
            // `side` turns `u` round for one of two opposite faces, so that the corners of both run clockwise.
            u[(axis + 1) % 3] = h[(axis + 1) % 3] * side;
            v[(axis + 2) % 3] = h[(axis + 2) % 3];
            const btVector3 a = center - u - v, b = center + u - v, c = center + u + v, d = center - u + v;
            corners.insert(corners.end(), {a, b, c, a, c, d});
        }
    }
    return corners;
}

// The faces of a mesh near `box`, in the mesh's own coordinates. `place` is where the mesh stands. The next call
// overwrites what this one has returned.
const Corners& FacesOfMesh(const btConcaveShape& mesh, const btTransform& place, const Bounds& box) {
    struct Visitor : btTriangleCallback {
        Corners Seen;
        void processTriangle(btVector3* triangle, int, int) override {
            Seen.insert(Seen.end(), triangle, triangle + 3);
        }
    };
    static Visitor visitor;
    visitor.Seen.clear();
    const btTransform boxInMesh = place.inverse() * btTransform(btQuaternion::getIdentity(), ToBullet(box.Center()));
    btVector3 min, max;
    btTransformAabb(ToBullet(box.Size() * 0.5f), 0, boxInMesh, min, max);
    mesh.processAllTriangles(&visitor, min, max);
    return visitor.Seen;
}

// The collider's faces, in the collider's own coordinates. Of a mesh, only the faces near `box`.
const Corners& FacesOfCollider(Collider& collider, const btTransform& place, const Bounds& box) {
    const btCollisionShape& shape = *PhysicsWorld::ShapeOf(collider);
    if (!shape.isConvex()) return FacesOfMesh(static_cast<const btConcaveShape&>(shape), place, box);
    Corners& known = PhysicsWorld::FacesOf(collider);
    if (known.empty())
        known = shape.getShapeType() == BOX_SHAPE_PROXYTYPE ? FacesOfBox(static_cast<const btBoxShape&>(shape))
                                                            : FacesOfConvex(static_cast<const btConvexShape&>(shape));
    return known;
}

// The physics engine calls `process` for each object near the rays. This keeps the fixed ones that are in `Layers`.
struct FixedVisitor : btBroadphaseAabbCallback {
    LayerMask Layers;
    std::vector<const btCollisionObject*>& Found;
    FixedVisitor(LayerMask layers, std::vector<const btCollisionObject*>& found) : Layers(layers), Found(found) {}
    bool process(const btBroadphaseProxy* proxy) override {
        const auto* object = static_cast<const btCollisionObject*>(proxy->m_clientObject);
        if (object->isStaticObject() && static_cast<LayerMask>(proxy->m_collisionFilterGroup) & Layers)
            Found.push_back(object);
        return true;
    }
};

}  // namespace

void GroundPatch::Update(const Bounds& region, LayerMask layers, const Body* own) {
    const PhysicsWorld& world = PhysicsWorld::Instance();
    const bool hasChanged = _worldVersion != world.FixedVersion || _layers != layers;
    if (hasChanged || !_covered.Contains(region)) GatherFixed(region, layers);

    // In `_faces`, the faces of bodies come after those of the fixed world. They are dropped and gathered anew.
    _faces.resize(_fixedFaces);
    for (const Body* body : world.Bodies) {
        if (body == own) continue;
        const BodyState& state = PhysicsWorld::StateOf(*body);
        if (!TestAabbAgainstAabb2(state.Min, state.Max, ToBullet(region.Min), ToBullet(region.Max))) continue;
        for (Collider* collider : state.Colliders) {
            const bool isInLayers = layers >> collider->Owner().Layer() & 1u;
            if (isInLayers) AddFaces(*collider, region);
        }
    }
}

void GroundPatch::GatherFixed(const Bounds& region, LayerMask layers) {
    const PhysicsWorld& world = PhysicsWorld::Instance();
    _worldVersion = world.FixedVersion;
    _layers = layers;
    _covered = region;
    _covered.Min = _covered.Min - Vector3::One * Margin;
    _covered.Max = _covered.Max + Vector3::One * Margin;
    _faces.clear();
    if (const FixedMap* map = world.Map()) {
        const auto addFace = [this](const FixedMap::Face& face, const Bounds& box) {
            _faces.push_back({face.A, face.B, face.C, face.Normal, box, face.Owner});
        };
        // The map keeps no faces of a solid, such as a box. AddFaces works them out.
        const auto addSolid = [this](const FixedMap::Solid& solid) { AddFaces(*solid.Owner, _covered); };
        map->Visit(_covered, layers, addFace, addSolid);
    } else {
        // Just after a change of the fixed world there is no map. Then the physics library finds the colliders.
        static std::vector<const btCollisionObject*> found;
        found.clear();
        FixedVisitor visitor(layers, found);
        world.Broadphase->aabbTest(ToBullet(_covered.Min), ToBullet(_covered.Max), visitor);
        constexpr int OnlyCollider = 0;  // only a body can have more than one
        for (const btCollisionObject* object : found)
            AddFaces(*PhysicsWorld::ColliderOf(object, OnlyCollider), _covered);
    }
    _fixedFaces = _faces.size();
}

void GroundPatch::AddFaces(Collider& collider, const Bounds& box) {
    const btTransform place = PhysicsWorld::PlaceOf(collider);
    const Corners& corners = FacesOfCollider(collider, place, box);
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        Face face;
        face.A = FromBullet(place * corners[i]);
        face.B = FromBullet(place * corners[i + 1]);
        face.C = FromBullet(place * corners[i + 2]);
        Bounds bounds;
        for (const Vector3& corner : {face.A, face.B, face.C}) bounds.Add(corner);
        if (!bounds.Touches(box)) continue;
        face.Box = bounds;
        face.Normal = Normalized(Cross(face.B - face.A, face.C - face.A));
        face.Owner = &collider;
        _faces.push_back(face);
    }
}

namespace {

// The box round all rays.
Bounds BoxOf(const RayBundle& rays) {
    constexpr float Spare = 1e-3f;  // metres; makes up for rounding, which is coarser far out on the track
    const Vector3 across = rays.Right * rays.MostRight, along = rays.Forward * rays.MostForward,
                  down = rays.Direction * (rays.Longest / 2);
    const Vector3 middle = rays.Origin + down;
    const Vector3 half{Spare + std::abs(across.X) + std::abs(along.X) + std::abs(down.X),
                       Spare + std::abs(across.Y) + std::abs(along.Y) + std::abs(down.Y),
                       Spare + std::abs(across.Z) + std::abs(along.Z) + std::abs(down.Z)};
    return {middle - half, middle + half};
}

// A value that differs from ray to ray, and grows evenly with the offsets of the ray.
struct Linear {
    float AtOrigin, PerRight, PerForward;

    float At(float right, float forward) const { return AtOrigin + PerRight * right + PerForward * forward; }
    // The greatest value that it may have for any of the rays.
    float Most(const RayBundle& rays) const {
        return AtOrigin + std::abs(PerRight) * rays.MostRight + std::abs(PerForward) * rays.MostForward;
    }
};

// For each edge of a face: how far inside the edge a ray passes, times the edge's length. Below 0 the ray passes
// outside. `corners` are the face's, relative to the origin of the rays.
std::array<Linear, 3> InsideEdges(const Vector3 (&corners)[3], const RayBundle& rays) {
    // Seen along the rays, the face is a flat triangle: x is an offset to the right, y one forward.
    float x[3], y[3];
    for (int i = 0; i < 3; ++i) {
        x[i] = Dot(corners[i], rays.Right);
        y[i] = Dot(corners[i], rays.Forward);
    }
    // Seen like that, the corners may run clockwise or the other way round. The sign makes the inner side positive in
    // both cases.
    const bool isClockwise = (x[1] - x[0]) * (y[2] - y[0]) - (y[1] - y[0]) * (x[2] - x[0]) < 0;
    const float sign = isClockwise ? -1.0f : 1.0f;
    const auto insideOf = [&](int from, int to) -> Linear {
        const float perRight = -(y[to] - y[from]) * sign, perForward = (x[to] - x[from]) * sign;
        return {
            .AtOrigin = -(perRight * x[from] + perForward * y[from]), .PerRight = perRight, .PerForward = perForward};
    };
    return {insideOf(0, 1), insideOf(1, 2), insideOf(2, 0)};
}

}  // namespace

void GroundPatch::Cast(const RayBundle& rays, std::span<GroundHit> hits) const {
    const std::size_t count = rays.Length.size();
    Require(count <= MostRays && hits.size() == count, "a bundle has no more than 64 rays, and a hit for each");
    alignas(32) float nearest[MostRays];  // metres along each ray to the nearest face yet
    alignas(32) int nearestFace[MostRays];
    for (std::size_t i = 0; i < count; ++i) {
        nearest[i] = rays.Length[i];
        nearestFace[i] = -1;
    }
    const auto boxAt = [this](std::size_t index) -> const Bounds& { return _faces[index].Box; };
    FixedMap::EachTouching(BoxOf(rays), _faces.size(), boxAt, [&](std::size_t index) {
        const Face& face = _faces[index];
        const float facing = Dot(rays.Direction, face.Normal);
        if (facing > -rays.LeastFacing) return;  // seen from behind, or too steep
        const Vector3 corners[] = {face.A - rays.Origin, face.B - rays.Origin, face.C - rays.Origin};
        // Metres along a ray to the plane of the face.
        const Linear distance{.AtOrigin = Dot(corners[0], face.Normal) / facing,
                              .PerRight = -Dot(rays.Right, face.Normal) / facing,
                              .PerForward = -Dot(rays.Forward, face.Normal) / facing};
        const auto [first, second, third] = InsideEdges(corners, rays);
        // A ray that passes just outside an edge still hits the face, so that none slips through between two faces.
        constexpr float Rim = 1e-5f;  // compared with the values of InsideEdges
        if (std::min({first.Most(rays), second.Most(rays), third.Most(rays)}) < -Rim) return;  // all rays miss

        // No branch in here: so several rays are worked out at once.
#pragma clang loop vectorize(enable)
        for (std::size_t i = 0; i < count; ++i) {
            const float right = rays.OffsetRight[i], forward = rays.OffsetForward[i];
            const float away = distance.At(right, forward);
            const float leastInside =
                std::min(std::min(first.At(right, forward), second.At(right, forward)), third.At(right, forward));
            const bool isNearer = (leastInside >= -Rim) & (away >= 0) & (away < nearest[i]);
            nearest[i] = isNearer ? away : nearest[i];
            nearestFace[i] = isNearer ? static_cast<int>(index) : nearestFace[i];
        }
    });
    for (std::size_t i = 0; i < count; ++i) hits[i] = {nearest[i], nearestFace[i]};
}

}  // namespace engine
