#include "engine/physics/MeetingRules.h"

#include <BulletCollision/BroadphaseCollision/btCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Object.h"

// Bodies, such as cars, move in the fixed world: the road, the land and the walls, most of which are meshes of
// triangles. The physics library finds what meets, and asks the functions below about it.
namespace engine {

namespace {

// Whether the library shall look at a pair in every step. It needn't when the layers of the two don't collide, or when
// both belong to the fixed world.
struct PairFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        const bool doLayersMeet = (a->m_collisionFilterGroup & b->m_collisionFilterMask) &&
                                  (b->m_collisionFilterGroup & a->m_collisionFilterMask);
        if (!doLayersMeet) return false;
        const bool areBothFixed = static_cast<const btCollisionObject*>(a->m_clientObject)->isStaticObject() &&
                                  static_cast<const btCollisionObject*>(b->m_clientObject)->isStaticObject();
        return !areBothFixed;
    }
};

// Whether the pair touched in the last step.
bool HasContacts(const btBroadphasePair& pair) {
    static btManifoldArray manifolds;  // static, so that it needn't allocate memory for each pair
    manifolds.resizeNoInitialize(0);
    if (pair.m_algorithm) pair.m_algorithm->getAllContactManifolds(manifolds);
    for (int i = 0; i < manifolds.size(); ++i)
        if (manifolds[i]->getNumContacts() > 0) return true;
    return false;
}

// Called for each pair whose bounds overlap. A car is always within the bounds of a road's wide mesh, but its wheels
// have no shapes, and its body rarely touches the road. So a body and a mesh only meet when one of the mesh's triangles
// is near the body.
void MeetIfNear(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& how) {
    const auto* first = static_cast<const btCollisionObject*>(pair.m_pProxy0->m_clientObject);
    const auto* second = static_cast<const btCollisionObject*>(pair.m_pProxy1->m_clientObject);
    const bool isFirstBody = first->getUserIndex() == OfBody;
    const btCollisionObject* body = isFirstBody ? first : second;
    const btCollisionObject* other = isFirstBody ? second : first;
    const bool isBodyOnMesh = body->getUserIndex() == OfBody && other->getCollisionShape()->isConcave();
    // A pair that touched in the last step must meet once more, or the library wouldn't see that the touch has ended.
    if (isBodyOnMesh && !HasContacts(pair)) {
        BodyState& state = PhysicsWorld::StateOf(*static_cast<Body*>(body->getUserPointer()));
        const auto& mesh = *static_cast<const Collider*>(other->getUserPointer());
        if (!PhysicsWorld::Instance().IsNear(state, mesh)) return;
    }
    btCollisionDispatcher::defaultNearCallback(pair, dispatcher, how);
}

// Called for each shape of a body that comes close to something else: tells whether the layers of the two colliders
// collide. When two bodies meet, the library may first ask about a shape of one and the whole other body. A whole body
// has no single collider, so the answer is true. The library then asks again about each shape of that body.
bool ShapesMeet(const btCollisionShape* a, const btCollisionShape* b) {
    const auto* first = static_cast<const Collider*>(a->getUserPointer());
    const auto* second = static_cast<const Collider*>(b->getUserPointer());
    const bool isWholeBody = !first || !second;
    return isWholeBody || Physics::Collides(first->Owner().Layer(), second->Owner().Layer());
}

// Bodies have friction only with the fixed world. If they had it with each other, two cars that are pressed together
// side by side would hold each other back.
btScalar MeetingFriction(const btCollisionObject* a, const btCollisionObject* b) {
    if (a->getUserIndex() == OfBody && b->getUserIndex() == OfBody) return 0;
    return std::sqrt(a->getFriction() * b->getFriction());
}

bool IsOfSmoothMesh(const btCollisionObjectWrapper& triangle) {
    const auto* collider = static_cast<const Collider*>(triangle.getCollisionObject()->getUserPointer());
    const auto* mesh = dynamic_cast<const MeshCollider*>(collider);
    return mesh && mesh->IsSmooth;
}

// Lets the contact push straight away from the triangle, to the side on which the body is. A contact has a point on the
// body, which the library calls A, and a point on the triangle, which it calls B. Point A stays where it is. Point B
// is moved, so that the line through both stands upright on the triangle.
void PushFromFace(btManifoldPoint& point, const btCollisionObjectWrapper& triangle, const btVector3& bodyPosition) {
    btVector3 normal;
    static_cast<const btTriangleShape*>(triangle.getCollisionShape())->calcNormal(normal);
    normal = triangle.getWorldTransform().getBasis() * normal;
    const bool leadsAwayFromBody = normal.dot(bodyPosition - point.m_positionWorldOnB) < 0;
    point.m_normalWorldOnB = leadsAwayFromBody ? -normal : normal;
    point.m_positionWorldOnB = point.m_positionWorldOnA - point.m_normalWorldOnB * point.m_distance1;
    point.m_localPointB = triangle.getWorldTransform().invXform(point.m_positionWorldOnB);
}

// Called for each new contact of a body, `a`, with a mesh's triangle, `b`. A body that slides from triangle to triangle
// would catch on the edges between them: so the contact's direction is corrected.
bool SmoothSeams(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b,
                 int, int indexB) {
    constexpr bool Unread = true;  // the library asks for a result, but doesn't use it
    if (b->getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) return Unread;
    // A smooth mesh is a long wall without corners: it pushes straight away from its triangles, however deep the body
    // scrapes along it. Other meshes have real corners, so the triangle's neighbours must be looked at, too.
    if (IsOfSmoothMesh(*b))
        PushFromFace(point, *b, a->getWorldTransform().getOrigin());
    else
        Seams::Smooth(point, *b, indexB, *a);
    return Unread;
}

}  // namespace

void SetMeetingRules(btCollisionDispatcher& dispatcher, btBroadphaseInterface& broadphase) {
    static PairFilter filter;
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
    dispatcher.setNearCallback(MeetIfNear);
    gCompoundChildShapePairCallback = ShapesMeet;
    gCompoundCompoundChildShapePairCallback = ShapesMeet;
    gCalculateCombinedFrictionCallback = MeetingFriction;
    gContactAddedCallback = SmoothSeams;
}

}  // namespace engine
