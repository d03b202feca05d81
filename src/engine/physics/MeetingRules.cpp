#include "engine/physics/MeetingRules.h"

#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include <utility>

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Object.h"

namespace engine {

namespace {

bool ShapesMeet(const btCollisionShape* a, const btCollisionShape* b) {
    const auto* first = static_cast<const Collider*>(a->getUserPointer());
    const auto* second = static_cast<const Collider*>(b->getUserPointer());
    // A shape without a collider is that of a whole body: its parts are looked at one by one.
    return !first || !second || Physics::Collides(first->Owner().Layer(), second->Owner().Layer());
}

bool IsSmooth(const btCollisionObjectWrapper& triangle) {
    const auto* collider = static_cast<const Collider*>(triangle.getCollisionObject()->getUserPointer());
    const auto* mesh = dynamic_cast<const MeshCollider*>(collider);
    return mesh && mesh->IsSmooth;
}

// Lets the contact push straight away from the triangle.
void PushFromFace(btManifoldPoint& point, const btCollisionObjectWrapper& triangle, const btVector3& body) {
    btVector3 normal;
    static_cast<const btTriangleShape*>(triangle.getCollisionShape())->calcNormal(normal);
    normal = triangle.getWorldTransform().getBasis() * normal;
    point.m_normalWorldOnB = normal.dot(body - point.m_positionWorldOnB) < 0 ? -normal : normal;
    point.m_positionWorldOnB = point.m_positionWorldOnA - point.m_normalWorldOnB * point.m_distance1;
    point.m_localPointB = triangle.getWorldTransform().invXform(point.m_positionWorldOnB);
}

// Called for each new contact: lets nothing catch on the edges between a mesh's triangles. Nobody reads the result.
bool SmoothSeams(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b,
                 int, int indexB) {
    // A mesh's triangle is always the contact's second side.
    if (b->getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) return true;
    if (IsSmooth(*b))  // a long wall without corners
        PushFromFace(point, *b, a->getWorldTransform().getOrigin());
    else
        Seams::Smooth(point, *b, indexB, *a);
    return true;
}

// Bodies have friction only with the fixed world: else two that are pressed together side by side would hold each other
// back.
btScalar MeetingFriction(const btCollisionObject* a, const btCollisionObject* b) {
    if (a->getUserIndex() == OfBody && b->getUserIndex() == OfBody) return 0;
    return std::sqrt(a->getFriction() * b->getFriction());
}

// Skips a pair of a mesh and a body when none of the mesh's faces is near the body. A car is always within the bounds
// of a road's wide mesh, but mostly touches none of it.
void MeetIfNear(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& how) {
    const auto* first = static_cast<const btCollisionObject*>(pair.m_pProxy0->m_clientObject);
    const auto* second = static_cast<const btCollisionObject*>(pair.m_pProxy1->m_clientObject);
    if (first->getUserIndex() != OfBody) std::swap(first, second);
    if (first->getUserIndex() == OfBody && second->getCollisionShape()->isConcave()) {
        static btManifoldArray manifolds;
        manifolds.resizeNoInitialize(0);
        if (pair.m_algorithm) pair.m_algorithm->getAllContactManifolds(manifolds);
        bool touches = false;  // if so, the library must see the touch end
        for (int i = 0; i < manifolds.size(); ++i) touches |= manifolds[i]->getNumContacts() > 0;
        const PhysicsWorld& world = PhysicsWorld::Instance();
        BodyState& body = PhysicsWorld::StateOf(*static_cast<Body*>(first->getUserPointer()));
        if (!touches && !world.IsNear(body, *static_cast<const Collider*>(second->getUserPointer()))) return;
    }
    btCollisionDispatcher::defaultNearCallback(pair, dispatcher, how);
}

// Keeps pairs of the fixed world out of the broad phase: they would be tested in every step.
struct PairFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        if (!(a->m_collisionFilterGroup & b->m_collisionFilterMask) ||
            !(b->m_collisionFilterGroup & a->m_collisionFilterMask))
            return false;
        return !static_cast<const btCollisionObject*>(a->m_clientObject)->isStaticObject() ||
               !static_cast<const btCollisionObject*>(b->m_clientObject)->isStaticObject();
    }
};

}  // namespace

void SetMeetingRules(btCollisionDispatcher& dispatcher, btBroadphaseInterface& broadphase) {
    gCompoundChildShapePairCallback = ShapesMeet;
    gCompoundCompoundChildShapePairCallback = ShapesMeet;
    gContactAddedCallback = SmoothSeams;
    gCalculateCombinedFrictionCallback = MeetingFriction;
    dispatcher.setNearCallback(MeetIfNear);
    static PairFilter filter;
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
}

}  // namespace engine
