#include "engine/physics/Physics.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>

#include "engine/Object.h"
#include "engine/physics/PhysicsWorld.h"

namespace engine {

namespace {

bool InLayers(const Collider* collider, LayerMask layers) { return layers >> collider->Owner().Layer() & 1u; }

int ChildOf(const btCollisionWorld::LocalShapeInfo* info) { return info ? info->m_triangleIndex : 0; }

// Gives each hit to `Found`; what it returns is how far further hits may lie, as a fraction of the ray.
template <class Visit>
struct RayVisitor : btCollisionWorld::RayResultCallback {
    LayerMask Layers;
    Visit Found;

    RayVisitor(LayerMask layers, Visit found) : Layers(layers), Found(std::move(found)) {
        m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
    }
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return (static_cast<LayerMask>(proxy->m_collisionFilterGroup) & Layers) != 0;
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool normalInWorld) override {
        Collider* collider = PhysicsWorld::ColliderOf(result.m_collisionObject, ChildOf(result.m_localShapeInfo));
        if (!collider || !InLayers(collider, Layers)) return m_closestHitFraction;
        const btVector3 normal =
            normalInWorld ? result.m_hitNormalLocal
                          : result.m_collisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
        m_collisionObject = result.m_collisionObject;
        m_closestHitFraction = Found(collider, FromBullet(normal), result.m_hitFraction);
        return m_closestHitFraction;
    }
};

template <class Visit>
void CastAt(Collider& collider, const btVector3& from, const btVector3& to, RayVisitor<Visit>& visitor) {
    btCollisionShape* shape = PhysicsWorld::ShapeOf(collider);
    if (!shape) return;
    btCollisionObject object;
    btTransform transform;
    PhysicsWorld::Place(collider, transform);
    object.setCollisionShape(shape);
    object.setWorldTransform(transform);
    object.setUserPointer(&collider);
    btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), from),
                                    btTransform(btQuaternion::getIdentity(), to), &object, shape, transform, visitor);
}

template <class Visit>
void Cast(PhysicsWorld& world, Vector3 origin, Vector3 direction, float length, LayerMask layers, bool triggersToo,
          Visit visit) {
    const btVector3 from = ToBullet(origin), to = ToBullet(origin + direction * length);
    RayVisitor<Visit> visitor(layers, std::move(visit));
    world.World->rayTest(from, to, visitor);
    if (!triggersToo) return;
    for (Collider* trigger : world.Triggers)
        if (InLayers(trigger, layers)) CastAt(*trigger, from, to, visitor);
}

}  // namespace

RayHit Physics::Ray(Vector3 origin, Vector3 direction, float length, LayerMask layers, bool triggersToo) {
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Refresh();
    RayHit nearest;
    direction = Normalized(direction);
    Cast(world, origin, direction, length, layers, triggersToo,
         [&](Collider* collider, Vector3 normal, float fraction) {
             nearest = {origin + direction * (length * fraction), normal, length * fraction, collider};
             return fraction;
         });
    return nearest;
}

std::vector<RayHit> Physics::RayAll(Vector3 origin, Vector3 direction, float length, LayerMask layers,
                                    bool triggersToo) {
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Refresh();
    std::vector<RayHit> hits;
    direction = Normalized(direction);
    Cast(world, origin, direction, length, layers, triggersToo,
         [&](Collider* collider, Vector3 normal, float fraction) {
             const RayHit hit{origin + direction * (length * fraction), normal, length * fraction, collider};
             const auto known =
                 std::find_if(hits.begin(), hits.end(), [&](const RayHit& other) { return other.Hit == collider; });
             if (known == hits.end())
                 hits.push_back(hit);
             else if (hit.Distance < known->Distance)
                 *known = hit;
             return 1.0f;
         });
    std::sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) { return a.Distance < b.Distance; });
    return hits;
}

int Physics::RayAll(Vector3 origin, Vector3 direction, float length, std::span<RayHit> hits, LayerMask layers,
                    bool triggersToo) {
    const std::vector<RayHit> all = RayAll(origin, direction, length, layers, triggersToo);
    const std::size_t count = std::min(all.size(), hits.size());
    std::copy_n(all.begin(), count, hits.begin());
    return static_cast<int>(count);
}

RayHit Physics::Ray(Collider& collider, Vector3 origin, Vector3 direction, float length) {
    PhysicsWorld::Instance().Refresh();
    RayHit nearest;
    direction = Normalized(direction);
    RayVisitor visitor(AllLayers, [&](Collider*, Vector3 normal, float fraction) {
        nearest = {origin + direction * (length * fraction), normal, length * fraction, &collider};
        return fraction;
    });
    CastAt(collider, ToBullet(origin), ToBullet(origin + direction * length), visitor);
    return nearest;
}

static RayHit Sweep(const btConvexShape& shape, Vector3 center, Quaternion rotation, Vector3 direction, float length,
                    LayerMask layers) {
    struct Visitor : btCollisionWorld::ConvexResultCallback {
        LayerMask Layers;
        RayHit Nearest;

        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return (static_cast<LayerMask>(proxy->m_collisionFilterGroup) & Layers) != 0;
        }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool normalInWorld) override {
            Collider* collider =
                PhysicsWorld::ColliderOf(result.m_hitCollisionObject, ChildOf(result.m_localShapeInfo));
            if (!collider || !InLayers(collider, Layers)) return m_closestHitFraction;
            m_closestHitFraction = result.m_hitFraction;
            const btVector3 normal =
                normalInWorld ? result.m_hitNormalLocal
                              : result.m_hitCollisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
            Nearest = {FromBullet(result.m_hitPointLocal), FromBullet(normal), result.m_hitFraction, collider};
            return m_closestHitFraction;
        }
    };
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Refresh();
    Visitor visitor;
    visitor.Layers = layers;
    const btTransform from(ToBullet(rotation), ToBullet(center));
    const btTransform to(ToBullet(rotation), ToBullet(center + Normalized(direction) * length));
    world.World->convexSweepTest(&shape, from, to, visitor);
    visitor.Nearest.Distance *= length;
    return visitor.Nearest;
}

RayHit Physics::SweepSphere(Vector3 origin, float radius, Vector3 direction, float length, LayerMask layers) {
    return Sweep(btSphereShape(radius), origin, {}, direction, length, layers);
}

RayHit Physics::SweepBox(Vector3 center, Vector3 size, Quaternion rotation, Vector3 direction, float length,
                         LayerMask layers) {
    return Sweep(btBoxShape(ToBullet(size * 0.5f)), center, rotation, direction, length, layers);
}

static std::vector<Collider*> Overlapping(btConvexShape& shape, const btTransform& place, LayerMask layers,
                                          bool triggersToo) {
    struct Found : btCollisionWorld::ContactResultCallback {
        LayerMask Layers;
        std::vector<Collider*> Colliders;

        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return (static_cast<LayerMask>(proxy->m_collisionFilterGroup) & Layers) != 0;
        }
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                                 const btCollisionObjectWrapper* other, int, int) override {
            Collider* collider = PhysicsWorld::ColliderOf(other->getCollisionObject(), point.m_index1);
            if (point.getDistance() <= 0 && collider && InLayers(collider, Layers) &&
                std::find(Colliders.begin(), Colliders.end(), collider) == Colliders.end())
                Colliders.push_back(collider);
            return 0;
        }
    };
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Refresh();
    Found found;
    found.Layers = layers;
    btCollisionObject probe;
    probe.setCollisionShape(&shape);
    probe.setWorldTransform(place);
    world.World->contactTest(&probe, found);
    if (triggersToo) {
        for (Collider* trigger : world.Triggers) {
            if (!InLayers(trigger, layers)) continue;
            const Bounds bounds = trigger->WorldBounds();
            btVector3 min, max;
            shape.getAabb(place, min, max);
            if (bounds.IsEmpty() || !TestAabbAgainstAabb2(min, max, ToBullet(bounds.Min), ToBullet(bounds.Max)))
                continue;
            if (PhysicsWorld::Overlaps(*trigger, shape, place)) found.Colliders.push_back(trigger);
        }
    }
    return found.Colliders;
}

std::vector<Collider*> Physics::OverlapSphere(Vector3 center, float radius, LayerMask layers, bool triggersToo) {
    btSphereShape shape(radius);
    return Overlapping(shape, btTransform(btQuaternion::getIdentity(), ToBullet(center)), layers, triggersToo);
}

std::vector<Collider*> Physics::OverlapBox(Vector3 center, Vector3 size, Quaternion rotation, LayerMask layers,
                                           bool triggersToo) {
    btBoxShape shape(ToBullet(size * 0.5f));
    return Overlapping(shape, btTransform(ToBullet(rotation), ToBullet(center)), layers, triggersToo);
}

Vector3 Physics::Gravity() { return PhysicsWorld::Instance().Gravity; }

void Physics::SetGravity(Vector3 gravity) {
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Gravity = gravity;
    world.World->setGravity(ToBullet(gravity));
    for (Body* body : world.Bodies) body->_place->ShapeChanged = true;
    world.Changed = true;
}

void Physics::Step(float deltaTime) { PhysicsWorld::Instance().Step(deltaTime); }

void Physics::PlaceForDrawing(float fraction) { PhysicsWorld::Instance().PlaceForDrawing(fraction); }

void Physics::Reset() { PhysicsWorld::Instance().StartAnew(); }

}  // namespace engine
