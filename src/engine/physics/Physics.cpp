/*
 * Casts rays through the physics world and passes gravity, resets and steps on to PhysicsWorld.
 * The public ray functions differ in the small function that they give to a RayVisitor: it stores
 * a hit and returns how far the search still goes. Cast takes one visitor through the fixed map,
 * the bodies and, if wanted, the triggers. The visitor's m_closestHitFraction is the state they
 * share, so a hit in one part shortens the search in the next. Rays that look at the world call
 * Refresh first, so that changes marked earlier are carried out.
 */
#include "engine/physics/Physics.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Object.h"

namespace engine {

namespace {

// The shift comes before the `&`: for layer 2 and the mask 4, 4 >> 2 & 1 gives 1. The layer must
// lie from 0 to 31, since a longer shift is undefined.
bool InLayers(const Collider* collider, LayerMask layers) { return layers >> collider->Owner().Layer() & 1u; }

// A body's shape has a part for each of its colliders. This is the number of the part that was hit. The physics library
// gives it in the field that is meant for the number of a triangle.
int ChildOf(const btCollisionWorld::LocalShapeInfo* info) { return info ? info->m_triangleIndex : 0; }

// Gives each hit to `Found`, which returns the fraction of the ray up to which later hits count.
template <class Visit>
struct RayVisitor : btCollisionWorld::RayResultCallback {
    LayerMask Layers;
    Visit Found;

    RayVisitor(LayerMask layers, Visit found) : Layers(layers), Found(std::move(found)) {
        // Triangles seen from behind are passed over, so a ray that starts behind a wall's mesh
        // goes out through it.
        m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
    }
    // The library's rayTest asks this about whole objects before it looks at their shapes.
    // rayTestSingle doesn't ask, so callers of that sort out layers themselves or leave it to
    // addSingleResult.
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return (static_cast<LayerMask>(proxy->m_collisionFilterGroup) & Layers) != 0;
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool normalInWorld) override {
        Collider* collider = PhysicsWorld::ColliderOf(result.m_collisionObject, ChildOf(result.m_localShapeInfo));
        // The parts of a body may be in different layers, so the layer of the collider that was
        // hit is checked again. Returning the old limit lets the ray go on as if it had met
        // nothing.
        if (!collider || !InLayers(collider, Layers)) return m_closestHitFraction;
        // Depending on the shape, the library gives the normal in the object's own axes. Only the
        // rotation is applied, because a direction has no place.
        const btVector3 normal =
            normalInWorld ? result.m_hitNormalLocal
                          : result.m_collisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
        // The library's hasHit goes by this field.
        m_collisionObject = result.m_collisionObject;
        m_closestHitFraction = Found(collider, FromBullet(normal), result.m_hitFraction);
        return m_closestHitFraction;
    }
};

// Tests one collider without the library's world: a temporary object carries its shape and place
// for this one ray. A collider without a shape is never hit.
template <class Visit>
void CastAt(Collider& collider, const btVector3& from, const btVector3& to, RayVisitor<Visit>& visitor) {
    btCollisionShape* shape = PhysicsWorld::ShapeOf(collider);
    if (!shape) return;
    btCollisionObject object;
    const btTransform transform = PhysicsWorld::PlaceOf(collider);
    object.setCollisionShape(shape);
    object.setWorldTransform(transform);
    object.setUserPointer(&collider);
    btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), from),
                                    btTransform(btQuaternion::getIdentity(), to), &object, shape, transform, visitor);
}

// True when the ray from `from` to `from + way` enters the box before `farthest`, a share of that way.
bool Meets(const btVector3& min, const btVector3& max, Vector3 from, Vector3 way, float farthest) {
    // For each axis, the ray is between the box's two sides during one stretch of its way. It
    // meets the box if these stretches share a part. With start 0, way 10 and a box from 2 to 4,
    // the stretch is 0.2 to 0.4, so a `farthest` of 0.1 gives false. A ray that starts inside
    // enters at 0.
    float enters = 0, leaves = farthest;
    const float start[] = {from.X, from.Y, from.Z}, along[] = {way.X, way.Y, way.Z};
    for (int axis = 0; axis < 3; ++axis) {
        // A ray along the sides never crosses them, and dividing by 0 must be avoided. It only has
        // to start between them.
        if (along[axis] == 0) {
            if (start[axis] < min[axis] || start[axis] > max[axis]) return false;
            continue;
        }
        const float a = (min[axis] - start[axis]) / along[axis], b = (max[axis] - start[axis]) / along[axis];
        // When the ray runs towards lower values, it meets the max side first, so a and b are put
        // in order here.
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    return enters <= leaves;
}

// The map holds the fixed world: the road, the land and the walls. Both functions that it gets here return the share of
// `way` up to which it still has to look.
template <class Visit>
void CastAtMap(const FixedMap& map, Vector3 from, Vector3 way, LayerMask layers, RayVisitor<Visit>& visitor) {
    map.Cast(
        from, way, layers, visitor.m_closestHitFraction,
        [&](const FixedMap::Face& face, float at) {
            // Faces of the map don't pass through addSingleResult, so the limit is set by hand.
            // Without that, the bodies and triggers that come next would still be searched along
            // the whole ray.
            visitor.m_closestHitFraction = visitor.Found(face.Owner, face.Normal, at);
            return visitor.m_closestHitFraction;
        },
        [&](const FixedMap::Solid& solid, float farthest) {
            // The box is a cheap test that spares most of the work of casting at the shape itself.
            if (Meets(ToBullet(solid.Box.Min), ToBullet(solid.Box.Max), from, way, farthest))
                CastAt(*solid.Owner, ToBullet(from), ToBullet(from + way), visitor);
            return visitor.m_closestHitFraction;
        });
}

template <class Visit>
void CastAtBodies(PhysicsWorld& world, Vector3 from, Vector3 way, RayVisitor<Visit>& visitor) {
    for (const Body* body : world.Bodies) {
        const BodyState& state = PhysicsWorld::StateOf(*body);
        // These are the layers of the body as a whole. One fitting layer is enough here, and
        // addSingleResult then judges each part.
        if (!(static_cast<LayerMask>(state.Layers) & visitor.Layers)) continue;
        if (!Meets(state.Min, state.Max, from, way, visitor.m_closestHitFraction)) continue;
        // The physics library asks for a body that it may change, though a ray changes nothing.
        auto* rigid = const_cast<btRigidBody*>(&*state.Rigid);
        btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), ToBullet(from)),
                                        btTransform(btQuaternion::getIdentity(), ToBullet(from + way)), rigid,
                                        rigid->getCollisionShape(), rigid->getWorldTransform(), visitor);
    }
}

template <class Visit>
void Cast(PhysicsWorld& world, Vector3 origin, Vector3 direction, float length, LayerMask layers, bool triggersToo,
          Visit visit) {
    const btVector3 from = ToBullet(origin), to = ToBullet(origin + direction * length);
    RayVisitor<Visit> visitor(layers, std::move(visit));
    if (const FixedMap* map = world.Map()) {
        CastAtMap(*map, origin, direction * length, layers, visitor);
        CastAtBodies(world, origin, direction * length, visitor);
    } else {  // there is no map while the fixed world changes
        world.World->rayTest(from, to, visitor);
    }
    if (!triggersToo) return;
    // Triggers come last, with the limit that the solid hits have left: for Ray, a trigger behind
    // a wall isn't found.
    for (Collider* trigger : world.Triggers)
        if (InLayers(trigger, layers)) CastAt(*trigger, from, to, visitor);
}

}  // namespace

RayHit Physics::Ray(Vector3 origin, Vector3 direction, float length, LayerMask layers, bool triggersToo) {
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Refresh();
    RayHit nearest;
    // With a direction of length 1, `length * fraction` is in metres: a hit at 0.25 of a 20 metre
    // ray is 5 metres away.
    direction = Normalized(direction);
    Cast(world, origin, direction, length, layers, triggersToo,
         [&](Collider* collider, Vector3 normal, float fraction) {
             // Each hit may simply replace the one before. The returned fraction becomes the
             // limit, so a later hit must be nearer.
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
             // One collider can be hit more than once, as a mesh is by several of its triangles,
             // and not in the order of distance. If hits at 7 and then 3 metres come from one
             // mesh, only the one at 3 stays.
             const auto known =
                 std::find_if(hits.begin(), hits.end(), [&](const RayHit& other) { return other.Hit == collider; });
             if (known == hits.end())
                 hits.push_back(hit);
             else if (hit.Distance < known->Distance)
                 *known = hit;
             return 1.0f;  // farther hits count, too
         });
    // The hits arrive in the order in which the parts of the world were searched. Hits at equal
    // distances end up in no certain order.
    std::sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) { return a.Distance < b.Distance; });
    return hits;
}

int Physics::RayAll(Vector3 origin, Vector3 direction, float length, std::span<RayHit> hits, LayerMask layers,
                    bool triggersToo) {
    const std::vector<RayHit> all = RayAll(origin, direction, length, layers, triggersToo);
    // Since the hits are sorted, the farthest are dropped when room is short. With five hits and
    // room for three, the nearest three are written and 3 is returned. Entries beyond the count
    // keep their old values.
    const std::size_t count = std::min(all.size(), hits.size());
    std::copy_n(all.begin(), count, hits.begin());
    return static_cast<int>(count);
}

RayHit Physics::Ray(Collider& collider, Vector3 origin, Vector3 direction, float length) {
    PhysicsWorld::Instance().Refresh();
    RayHit nearest;
    direction = Normalized(direction);
    // AllLayers lets the collider pass the visitor's check in any layer. Neither the map nor other
    // colliders are looked at, so nothing can hide this one.
    RayVisitor visitor(AllLayers, [&](Collider*, Vector3 normal, float fraction) {
        nearest = {origin + direction * (length * fraction), normal, length * fraction, &collider};
        return fraction;
    });
    CastAt(collider, ToBullet(origin), ToBullet(origin + direction * length), visitor);
    return nearest;
}

Vector3 Physics::Gravity() { return PhysicsWorld::Instance().Gravity; }

void Physics::SetGravity(Vector3 gravity) {
    PhysicsWorld& world = PhysicsWorld::Instance();
    world.Gravity = gravity;
    // The library hands the new gravity only to bodies that are awake, so all bodies are marked
    // below as well.
    world.World->setGravity(ToBullet(gravity));
    // The next Refresh then calls BuildShape for each body, which also gives the body the new gravity.
    for (Body* body : world.Bodies) body->_state->ShapeChanged = true;
    world.Changed = true;
}

void Physics::Reset() { PhysicsWorld::Instance().StartAnew(); }

void Physics::PrepareStep() { PhysicsWorld::Instance().BeforeStep(); }
// Each step covers the same span of time, however long the frame took.
void Physics::Step() { PhysicsWorld::Instance().Step(Time::FixedStep); }
void Physics::PlaceForDrawing() { PhysicsWorld::Instance().PlaceForDrawing(Time::StepFraction()); }

}  // namespace engine
