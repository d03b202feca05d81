#include "engine/physics/GroundPatch.h"

#include <BulletCollision/CollisionShapes/btShapeHull.h>

#include <algorithm>

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Object.h"

namespace engine {

// Metres around the region in which the fixed world is gathered, so that this lasts for several steps.
static constexpr float Margin = 2.5f;

namespace {

struct FaceVisitor : btTriangleCallback {
    std::vector<btVector3>& Corners;
    explicit FaceVisitor(std::vector<btVector3>& corners) : Corners(corners) {}
    void processTriangle(btVector3* triangle, int, int) override {
        Corners.insert(Corners.end(), triangle, triangle + 3);
    }
};

// The faces of a convex shape, clockwise seen from outside.
std::vector<btVector3> FacesOf(const btConvexShape& shape) {
    btShapeHull hull(&shape);
    hull.buildHull(shape.getMargin());
    std::vector<btVector3> corners;
    for (int i = 0; i + 2 < hull.numIndices(); i += 3) {
        btVector3 a = hull.getVertexPointer()[hull.getIndexPointer()[i]];
        btVector3 b = hull.getVertexPointer()[hull.getIndexPointer()[i + 1]];
        btVector3 c = hull.getVertexPointer()[hull.getIndexPointer()[i + 2]];
        if ((b - a).cross(c - a).dot(a + b + c) < 0) std::swap(b, c);
        corners.insert(corners.end(), {a, b, c});
    }
    return corners;
}

std::vector<btVector3> FacesOf(const btBoxShape& box) {
    const btVector3 h = box.getHalfExtentsWithMargin();
    std::vector<btVector3> corners;
    for (int axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0f, 1.0f}) {
            btVector3 center(0, 0, 0), u(0, 0, 0), v(0, 0, 0);
            center[axis] = side * h[axis];
            u[(axis + 1) % 3] = h[(axis + 1) % 3] * side;
            v[(axis + 2) % 3] = h[(axis + 2) % 3];
            const btVector3 a = center - u - v, b = center + u - v, c = center + u + v, d = center - u + v;
            corners.insert(corners.end(), {a, b, c, a, c, d});
        }
    }
    return corners;
}

// The corners of the collider's faces about its centre: all faces of a convex shape, and those of a mesh near the box.
const std::vector<btVector3>& CornersOf(Collider& collider, const btTransform& place, const Bounds& box) {
    btCollisionShape* shape = PhysicsWorld::ShapeOf(collider);
    if (shape->isConvex()) {
        std::vector<btVector3>& known = PhysicsWorld::FacesOf(collider);
        if (known.empty())
            known = shape->getShapeType() == BOX_SHAPE_PROXYTYPE ? FacesOf(static_cast<const btBoxShape&>(*shape))
                                                                 : FacesOf(static_cast<const btConvexShape&>(*shape));
        return known;
    }
    static std::vector<btVector3> corners;
    corners.clear();
    btVector3 min, max;
    btTransformAabb(ToBullet(box.Size() * 0.5f), 0,
                    place.inverse() * btTransform(btQuaternion::getIdentity(), ToBullet(box.Center())), min, max);
    FaceVisitor visitor(corners);
    static_cast<const btConcaveShape&>(*shape).processAllTriangles(&visitor, min, max);
    return corners;
}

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
    if (_worldVersion != world.FixedVersion || _layers != layers || !_covered.Contains(region))
        GatherFixed(region, layers);
    _faces.resize(_fixedFaces);
    for (const Body* body : world.Bodies) {
        if (body == own) continue;
        const BodyPlace& place = PhysicsWorld::PlaceOf(*body);
        if (!TestAabbAgainstAabb2(place.Min, place.Max, ToBullet(region.Min), ToBullet(region.Max))) continue;
        for (Collider* collider : place.Colliders)
            if (layers >> collider->Owner().Layer() & 1u) AddFaces(*collider, region);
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
        const auto add = [this](const FixedMap::Face& face, const Bounds& box) {
            _faces.push_back({face.A, face.B, face.C, face.Normal, box, face.Owner});
        };
        map->Visit(_covered, layers, add, [this](const FixedMap::Solid& solid) { AddFaces(*solid.Owner, _covered); });
        _fixedFaces = _faces.size();
        return;
    }
    static std::vector<const btCollisionObject*> found;
    found.clear();
    FixedVisitor visitor(layers, found);
    world.Broadphase->aabbTest(ToBullet(_covered.Min), ToBullet(_covered.Max), visitor);
    for (const btCollisionObject* object : found) AddFaces(*PhysicsWorld::ColliderOf(object, 0), _covered);
    _fixedFaces = _faces.size();
}

void GroundPatch::AddFaces(Collider& collider, const Bounds& box) {
    btTransform place;
    PhysicsWorld::Place(collider, place);
    const std::vector<btVector3>& corners = CornersOf(collider, place, box);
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

void GroundPatch::Cast(const RayBundle& rays, std::span<GroundHit> hits) const {
    constexpr std::size_t Most = 64;  // rays
    constexpr float Rim = 1e-5f;      // distance to an edge times its length: so near, a ray still hits
    constexpr float Hair = 1e-3f;     // metres: more than a float's error far out on the track
    const std::size_t count = std::min({rays.OffsetRight.size(), hits.size(), Most});
    alignas(32) float nearest[Most];
    alignas(32) int face[Most];
    for (std::size_t i = 0; i < count; ++i) {
        nearest[i] = rays.Length[i];
        face[i] = -1;
    }
    float right[2] = {1e9f, -1e9f}, forward[2] = {1e9f, -1e9f}, longest = 0;
    for (std::size_t i = 0; i < count; ++i) {
        right[0] = std::min(right[0], rays.OffsetRight[i]);
        right[1] = std::max(right[1], rays.OffsetRight[i]);
        forward[0] = std::min(forward[0], rays.OffsetForward[i]);
        forward[1] = std::max(forward[1], rays.OffsetForward[i]);
        longest = std::max(longest, rays.Length[i]);
    }
    const Vector3 across = rays.Right * ((right[1] - right[0]) / 2),
                  along = rays.Forward * ((forward[1] - forward[0]) / 2), down = rays.Direction * (longest / 2);
    const Vector3 middle =
        rays.Origin + rays.Right * ((right[0] + right[1]) / 2) + rays.Forward * ((forward[0] + forward[1]) / 2) + down;
    const Vector3 half{Hair + std::abs(across.X) + std::abs(along.X) + std::abs(down.X),
                       Hair + std::abs(across.Y) + std::abs(along.Y) + std::abs(down.Y),
                       Hair + std::abs(across.Z) + std::abs(along.Z) + std::abs(down.Z)};
    const Bounds box{middle - half, middle + half};

    const auto boxAt = [this](std::size_t index) -> const Bounds& { return _faces[index].Box; };
    FixedMap::EachTouching(box, _faces.size(), boxAt, [&](std::size_t index) {
        const Face& at = _faces[index];
        const float facing = Dot(rays.Direction, at.Normal);
        if (facing > -rays.LeastFacing) return;
        // Seen along the rays, the corners are points in the plane of the offsets, the distance is linear there,
        // and so is the side of each edge on which a ray passes.
        const Vector3 corners[] = {at.A - rays.Origin, at.B - rays.Origin, at.C - rays.Origin};
        float x[3], y[3];
        for (int i = 0; i < 3; ++i) {
            x[i] = Dot(corners[i], rays.Right);
            y[i] = Dot(corners[i], rays.Forward);
        }
        const float distance = Dot(corners[0], at.Normal) / facing;
        const float perRight = -Dot(rays.Right, at.Normal) / facing,
                    perForward = -Dot(rays.Forward, at.Normal) / facing;
        const float turn = (x[1] - x[0]) * (y[2] - y[0]) - (y[1] - y[0]) * (x[2] - x[0]) < 0 ? -1.0f : 1.0f;
        float edgeX[3], edgeY[3], edge[3];
        // True when all rays pass outside one edge: most faces only have their box near the rays.
        bool isMissed = false;
        for (int i = 0; i < 3; ++i) {
            const int next = (i + 1) % 3;
            edgeX[i] = -(y[next] - y[i]) * turn;
            edgeY[i] = (x[next] - x[i]) * turn;
            edge[i] = -(edgeX[i] * x[i] + edgeY[i] * y[i]);
            isMissed |= edge[i] + std::max(edgeX[i] * right[0], edgeX[i] * right[1]) +
                            std::max(edgeY[i] * forward[0], edgeY[i] * forward[1]) <
                        -Rim;
        }
        if (isMissed) return;
        for (std::size_t i = 0; i < count; ++i) {
            const float r = rays.OffsetRight[i], f = rays.OffsetForward[i];
            const float t = distance + perRight * r + perForward * f;
            const float inside =
                std::min(std::min(edge[0] + edgeX[0] * r + edgeY[0] * f, edge[1] + edgeX[1] * r + edgeY[1] * f),
                         edge[2] + edgeX[2] * r + edgeY[2] * f);
            const bool closer = (inside >= -Rim) & (t >= 0) & (t < nearest[i]);
            nearest[i] = closer ? t : nearest[i];
            face[i] = closer ? static_cast<int>(index) : face[i];
        }
    });
    for (std::size_t i = 0; i < count; ++i) hits[i] = {nearest[i], face[i]};
}

}  // namespace engine
