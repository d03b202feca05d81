#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include <algorithm>

#include "engine/physics/MeetingRules.h"
#include "engine/scene/Object.h"
#include "engine/scene/ObjectChanges.h"

// The physics library moves shapes of its own. This file makes them from the game's objects, tells the library what the
// game has changed, and moves the objects as the library says.
//
// A collider is a solid shape on an object. The first Body on that object or above it moves the collider. Colliders
// without a body are the fixed world: the road, the land, the walls. A trigger is a collider that stops nothing, and
// only notices what enters it.
//
// A kinematic body isn't moved by forces: it goes where the game puts it.
namespace engine {

namespace {

int BitOf(int layer) { return 1 << (layer & 31); }

// The object's scale in the world, as a product of its own and its parents'. The world matrix would give it with
// another rounding error each time the object turns. RefreshBody would then think that colliders have moved within
// their body, and build its shape anew.
Vector3 WorldScale(const Object& object) {
    Vector3 scale = Vector3::One;
    for (const Object* at = &object; at; at = at->Parent()) scale = scale * at->LocalScale();
    return scale;
}

struct PlaceAndScale {
    btTransform Place;
    Vector3 Scale;  // in the world
};

// Where the collider stands, seen from the object of its body. All lengths are metres in the world, already multiplied
// by the scale of the objects, because the library's bodies have no scale.
PlaceAndScale PlaceInBody(const Collider& collider, const Object& body) {
    Vector3 position = collider.Center, scale = Vector3::One;
    Quaternion rotation;
    for (const Object* at = &collider.Owner(); at != &body; at = at->Parent()) {
        position = at->LocalPosition() + at->LocalRotation() * (at->LocalScale() * position);
        rotation = at->LocalRotation() * rotation;
        scale = scale * at->LocalScale();
    }
    const Vector3 bodyScale = WorldScale(body);
    return {btTransform(ToBullet(rotation), ToBullet(position * bodyScale)), scale * bodyScale};
}

void SetSurfaceOf(btCollisionObject& object, const Surface* surface) {
    static const Surface plain;
    const Surface& used = surface ? *surface : plain;
    object.setFriction(used.Friction);
    object.setRestitution(used.Bounce);
}

}  // namespace

PhysicsWorld& PhysicsWorld::Instance() {
    static auto& world = *new PhysicsWorld;
    return world;
}

PhysicsWorld::PhysicsWorld() { MakeWorld(); }

void PhysicsWorld::MakeWorld() {
    // By default, the library would take eight megabytes for contacts before the first picture. These pools are
    // smaller. When a race has more contacts than they hold, the library takes more memory by itself.
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = pools.m_defaultMaxCollisionAlgorithmPoolSize = 512;
    Configuration = std::make_unique<btDefaultCollisionConfiguration>(pools);
    Dispatcher = std::make_unique<btCollisionDispatcher>(Configuration.get());
    Broadphase = std::make_unique<btDbvtBroadphase>();
    SetMeetingRules(*Dispatcher, *Broadphase);
    Solver = std::make_unique<btSequentialImpulseConstraintSolver>();
    World = std::make_unique<btDiscreteDynamicsWorld>(Dispatcher.get(), Broadphase.get(), Solver.get(),
                                                      Configuration.get());
    World->setForceUpdateAllAabbs(false);  // what rests keeps its bounds
    Gravity = {0, -9.81f, 0};              // also after a scene that changed it
    World->setGravity(ToBullet(Gravity));
    World->getSolverInfo().m_numIterations = 8;
    Touches.clear();
    StepCount = 0;
    ++FixedVersion;  // counts the changes of the fixed world
    Changed = true;  // the next Refresh looks at everything
}

void PhysicsWorld::StartAnew() {
    const bool isNew = StepCount == 0 && Bodies.empty() && Fixed.empty();
    if (isNew) return;
    // The library's world remembers earlier steps. With a new one, equal scenes run equal whatever ran before.
    DropWorld();
    MakeWorld();
    // What outlives the scene goes into the new world: the fixed colliders at the next Refresh, the bodies now.
    for (Collider* collider : Fixed) collider->_state->PlaceVersion = MustBePlaced;
    for (Body* body : Bodies) {
        std::optional<btRigidBody>& rigid = body->_state->Rigid;
        const btVector3 velocity = rigid->getLinearVelocity(), spin = rigid->getAngularVelocity();
        rigid.emplace(1.0f, nullptr, &body->_state->Shape);  // the next Refresh sets the real mass
        body->SetLocks(body->Locks);                         // a new rigid body has no locks
        rigid->setLinearVelocity(velocity);
        rigid->setAngularVelocity(spin);
        AddToWorld(*body);
    }
}

void PhysicsWorld::DropWorld() {
    for (Body* body : Bodies) {
        World->removeRigidBody(&*body->_state->Rigid);
        body->_state->InWorld = false;
    }
    for (Collider* collider : Fixed) {
        if (collider->_state->Object) World->removeCollisionObject(collider->_state->Object.get());
        collider->_state->Object.reset();
    }
    World.reset();
    Solver.reset();
    Broadphase.reset();
    Dispatcher.reset();
    Configuration.reset();
}

// Colliders and bodies come and go.

void PhysicsWorld::Add(Collider& collider) {
    Changed = true;
    ColliderState& state = *collider._state;
    if (state.InWorld) return;
    state.InWorld = true;
    state.PlaceVersion = MustBePlaced;
    collider._body = collider.Owner().GetInParents<Body>();
    if (collider._body && !collider._body->_state->InWorld) collider._body = nullptr;  // a disabled body moves nothing
    if (collider.IsTrigger) {
        Triggers.push_back(&collider);
    } else if (collider._body) {
        collider._body->_state->Colliders.push_back(&collider);
        collider._body->_state->ShapeChanged = true;
    } else {
        Fixed.push_back(&collider);
    }
}

void PhysicsWorld::Remove(Collider& collider) {
    Changed = true;
    ColliderState& state = *collider._state;
    if (!state.InWorld) return;
    state.InWorld = false;
    if (collider.IsTrigger) {
        std::erase(Triggers, &collider);
        state.Inside.clear();
    } else if (collider._body) {
        BodyState& body = *collider._body->_state;
        std::erase(body.Colliders, &collider);
        BuildShape(*collider._body);       // at once: the body's shape refers to the collider's, which may be gone soon
        body.PlaceVersion = MustBePlaced;  // its centre of mass may have moved
    } else {
        std::erase(Fixed, &collider);
        if (state.Object) {
            World->removeCollisionObject(state.Object.get());
            ++FixedVersion;
        }
    }
    state.Object.reset();
    collider._body = nullptr;
    for (Collider* trigger : Triggers) std::erase(trigger->_state->Inside, &collider);
}

// Gives the collider to the body that it has now, or to the fixed world. Its shape is made anew, because a mesh has
// another shape on a body than in the fixed world: on a body it is a convex hull, in the fixed world it keeps its
// triangles.
void PhysicsWorld::AddAgain(Collider& collider) {
    Remove(collider);
    collider._state->Shape.reset();
    Add(collider);
}

void PhysicsWorld::Add(Body& body) {
    if (body._state->InWorld) return;
    AddToWorld(body);
    Bodies.push_back(&body);
    // Colliders that were here before the body are its own from now on, except those of another body further down.
    for (Collider* collider : body.Owner().GetAllInChildren<Collider>()) {
        const bool isItsOwn = collider->Owner().GetInParents<Body>() == &body;
        if (collider->_state->InWorld && isItsOwn) AddAgain(*collider);
    }
}

void PhysicsWorld::AddToWorld(Body& body) {
    BodyState& state = *body._state;
    Changed = true;
    state.InWorld = true;
    state.NearStep = 0;  // no step has this number, so the next one lists anew which meshes are near the body
    state.PlaceVersion = MustBePlaced;
    state.ShapeChanged = true;
    state.Rigid->setUserPointer(&body);
    state.Rigid->setUserIndex(OfBody);  // the user pointer of all other objects is a collider
    state.Position = state.LastPosition = body.Owner().Position();
    state.Rotation = state.LastRotation = body.Owner().Rotation();
    state.Layers = BitOf(body.Owner().Layer());
    World->addRigidBody(&*state.Rigid, state.Layers, CollidingWith(state.Layers));
}

void PhysicsWorld::Remove(Body& body) {
    BodyState& state = *body._state;
    if (!state.InWorld) return;
    std::erase(Bodies, &body);
    World->removeRigidBody(&*state.Rigid);
    state.InWorld = false;
    // Its colliders go to the fixed world. They are listed first, as AddAgain changes the lists.
    std::vector<Collider*> colliders = state.Colliders;
    for (Collider* trigger : Triggers)
        if (trigger->_body == &body) colliders.push_back(trigger);
    for (Collider* collider : colliders) AddAgain(*collider);
}

// The library learns what the game has moved or changed: before each step, and before each question to the world.

void PhysicsWorld::Refresh() {
    const bool hasAnyObjectMoved = _seenChanges != ObjectChanges;
    if (!Changed && !hasAnyObjectMoved) return;
    Changed = false;
    for (Collider* collider : Fixed) RefreshFixed(*collider);
    for (Body* body : Bodies) RefreshBody(*body);
    for (Collider* trigger : Triggers) {
        if (trigger->_body)
            CarryTrigger(*trigger);
        else
            RefreshFixed(*trigger);
    }
    _seenChanges = ObjectChanges;
}

void PhysicsWorld::RefreshFixed(Collider& collider) {
    ColliderState& state = *collider._state;
    const Object& owner = collider.Owner();
    const std::uint32_t version = owner.PlaceVersion();
    const bool hasMoved = state.PlaceVersion != version, hasNewLayer = state.Layer != owner.Layer();
    if (!hasMoved && !hasNewLayer) return;
    state.PlaceVersion = version;
    // The shape keeps this scale until it is made anew.
    if (!state.Shape) state.Shape = collider.MakeShape(WorldScale(owner));
    if (!state.Shape) return;  // an empty mesh
    state.Shape->setUserPointer(&collider);
    state.Layer = owner.Layer();
    const btTransform place = PlaceOf(collider);
    state.Shape->getAabb(place, state.Min, state.Max);
    if (collider.IsTrigger) return;  // the library isn't told of triggers
    ++FixedVersion;
    if (hasNewLayer && state.Object) {  // the library keeps the layer with which an object was added
        World->removeCollisionObject(state.Object.get());
        state.Object.reset();
    }
    if (state.Object) {
        state.Object->setWorldTransform(place);
        World->updateSingleAabb(state.Object.get());
    } else {
        AddFixedObject(collider, place);
    }
}

void PhysicsWorld::AddFixedObject(Collider& collider, const btTransform& place) {
    ColliderState& state = *collider._state;
    state.Object = std::make_unique<btCollisionObject>();
    state.Object->setCollisionShape(state.Shape.get());
    state.Object->setWorldTransform(place);
    state.Object->setUserPointer(&collider);
    // With this flag, the library reports each new contact with a mesh to MeetingRules.cpp. The code there keeps bodies
    // from catching on the edges between the mesh's triangles.
    const int meshFlag = state.Triangles ? btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK : 0;
    state.Object->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT | meshFlag);
    state.Object->forceActivationState(ISLAND_SLEEPING);  // else it keeps testing the bodies that sleep on it
    SetSurfaceOf(*state.Object, collider._surface);
    const int layer = BitOf(state.Layer);
    World->addCollisionObject(state.Object.get(), layer, CollidingWith(layer));
}

// A trigger goes along with its body.
void PhysicsWorld::CarryTrigger(Collider& trigger) {
    ColliderState& state = *trigger._state;
    const PlaceAndScale inBody = PlaceInBody(trigger, trigger._body->Owner());
    state.InBody = inBody.Place;
    if (!state.Shape) state.Shape = trigger.MakeShape(inBody.Scale);
    if (!state.Shape) return;
    state.Shape->getAabb(PlaceOf(trigger), state.Min, state.Max);
    state.Layer = trigger.Owner().Layer();
}

void PhysicsWorld::RefreshBody(Body& body) {
    BodyState& state = *body._state;
    const auto hasChanged = [&](const Collider* collider) {
        const ColliderState& known = *collider->_state;
        const bool isInPlace = PlaceInBody(*collider, body.Owner()).Place == known.InBody;
        return !isInPlace || known.Layer != collider->Owner().Layer();
    };
    const bool needsShape = state.ShapeChanged || std::ranges::any_of(state.Colliders, hasChanged);
    const std::uint32_t version = body.Owner().PlaceVersion();
    const bool wasMoved = version != state.PlaceVersion;
    if (!wasMoved && !needsShape) return;
    if (needsShape) BuildShape(body);
    state.PlaceVersion = version;
    // The object's place counts only when the game has set it. Else the object may stand where it was drawn last, and
    // that isn't where the body is.
    if (wasMoved) TakeOverPlace(body);
    PlaceRigid(body);
}

void PhysicsWorld::TakeOverPlace(Body& body) {
    // When the game moves a kinematic body in a fixed step, pictures show the body gliding from its old place to the
    // new one. The body jumps instead when the way is longer than this, or when it is moved outside of a fixed step.
    constexpr float LongestWay = 4;  // metres
    BodyState& state = *body._state;
    const Object& owner = body.Owner();
    state.IsGliding = body.Kinematic && _isInFixedStep && Distance(owner.Position(), state.Position) < LongestWay;
    state.LastPosition = state.IsGliding ? state.Position : owner.Position();
    state.LastRotation = state.IsGliding ? state.Rotation : owner.Rotation();
    state.Position = owner.Position();
    state.Rotation = owner.Rotation();
}

// Tells the library where the body is. For the library, a body is where its centre of mass is; for the game, it is
// where its game object stands.
void PhysicsWorld::PlaceRigid(Body& body) {
    BodyState& state = *body._state;
    const Vector3 center = state.Position + state.Rotation * state.CenterOfMass();
    const btTransform place(ToBullet(state.Rotation), ToBullet(center));
    state.Rigid->setWorldTransform(place);
    // A kinematic body keeps its former place for interpolation: the way from there tells the library its speed.
    if (!body.Kinematic) {
        state.Rigid->setInterpolationWorldTransform(place);
        state.Rigid->activate();
    }
    state.Rigid->updateInertiaTensor();
    World->updateSingleAabb(&*state.Rigid);
    state.Rigid->getAabb(state.Min, state.Max);
}

// Joins the shapes of the body's colliders to one, and tells the library of it. The centre of mass may move by that, so
// the body must be placed anew afterwards.
void PhysicsWorld::BuildShape(Body& body) {
    BodyState& state = *body._state;
    while (state.Shape.getNumChildShapes() > 0)
        state.Shape.removeChildShapeByIndex(state.Shape.getNumChildShapes() - 1);
    PrepareColliders(body);

    Bounds bounds;  // of all its colliders, seen from the body's object
    state.Layers = 0;
    for (const Collider* collider : state.Colliders) {
        const ColliderState& own = *collider->_state;
        state.Layers |= BitOf(own.Layer);
        btVector3 min, max;
        own.Shape->getAabb(own.InBody, min, max);
        bounds.Add(FromBullet(min));
        bounds.Add(FromBullet(max));
    }
    if (state.Colliders.empty()) state.Layers = BitOf(body.Owner().Layer());
    state.ShapeCenter = bounds.IsEmpty() ? Vector3::Zero : bounds.Center();

    const btVector3 center = ToBullet(state.CenterOfMass());
    for (Collider* collider : state.Colliders) {
        btTransform fromCenter = collider->_state->InBody;
        fromCenter.setOrigin(fromCenter.getOrigin() - center);
        state.Shape.addChildShape(fromCenter, collider->_state->Shape.get());
    }
    SetSurfaceOf(*state.Rigid, state.Colliders.empty() ? nullptr : state.Colliders[0]->_surface);
    if (state.Friction) state.Rigid->setFriction(*state.Friction);
    state.ShapeChanged = false;
    if (!state.InWorld) return;
    // The library's contacts refer to the colliders by their numbers in the old shape. The library forgets these
    // contacts when the body leaves its world, so the body is taken out and added again.
    World->removeRigidBody(&*state.Rigid);
    SetMass(body);
    World->addRigidBody(&*state.Rigid, state.Layers, CollidingWith(state.Layers));
}

// Makes the shapes that are missing, and notes where each collider stands in the body.
void PhysicsWorld::PrepareColliders(Body& body) {
    std::vector<Collider*>& colliders = body._state->Colliders;
    for (Collider* collider : colliders) {
        ColliderState& state = *collider->_state;
        const PlaceAndScale inBody = PlaceInBody(*collider, body.Owner());
        state.InBody = inBody.Place;
        state.Layer = collider->Owner().Layer();
        if (!state.Shape) state.Shape = collider->MakeShape(inBody.Scale);
        if (state.Shape) state.Shape->setUserPointer(collider);
    }
    // An empty mesh has no shape.
    std::erase_if(colliders, [](const Collider* collider) { return !collider->_state->Shape; });
}

void PhysicsWorld::SetMass(Body& body) {
    BodyState& state = *body._state;
    if (body.Kinematic) {
        state.Rigid->setMassProps(0, {0, 0, 0});
        state.Rigid->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
        state.Rigid->setActivationState(DISABLE_DEACTIVATION);
        return;
    }
    btVector3 inertia;
    if (state.Inertia)
        inertia = ToBullet(*state.Inertia);
    else if (state.Shape.getNumChildShapes() > 0)
        state.Shape.calculateLocalInertia(body.Mass, inertia);
    else
        inertia = btVector3(0.4f, 0.4f, 0.4f) * body.Mass;  // of a ball with a radius of one metre
    state.Rigid->setCollisionFlags(btCollisionObject::CF_DYNAMIC_OBJECT);
    state.Rigid->forceActivationState(ACTIVE_TAG);
    state.Rigid->setMassProps(std::max(body.Mass, 0.001f), inertia);
    state.Rigid->updateInertiaTensor();
    state.Rigid->setFlags(body.UseGravity ? 0 : BT_DISABLE_WORLD_GRAVITY);
    state.Rigid->setGravity(body.UseGravity ? ToBullet(Gravity) : btVector3(0, 0, 0));
}

// The world goes on in steps. Pictures come at other times, so they show each body on its way from where it was a step
// before to where it is now. Before the next step its object is put back to where the body is.

// Whether pictures show the body on its way.
static bool IsOnItsWay(const Body& body) {
    const BodyState& state = PhysicsWorld::StateOf(body);
    if (body.Kinematic && !state.IsGliding) return false;
    const bool gameHasMovedIt = body.Owner().PlaceVersion() != state.PlaceVersion;
    const bool standsStill = state.Position == state.LastPosition && state.Rotation == state.LastRotation;
    return !gameHasMovedIt && !standsStill;
}

// Moves the body's object on behalf of the physics. The move isn't counted, and the object's new version is noted on
// the body. So the next Refresh doesn't take it for a move by the game.
static void MoveObject(Body& body, Vector3 position, Quaternion rotation) {
    const UncountedMoves uncounted;
    body.Owner().SetPlace(position, rotation);
    PhysicsWorld::StateOf(body).PlaceVersion = body.Owner().PlaceVersion();
}

void PhysicsWorld::BeforeStep() {
    for (Body* body : Bodies) {
        BodyState& state = *body->_state;
        if (!IsOnItsWay(*body)) continue;
        MoveObject(*body, state.Position, state.Rotation);
        state.IsGliding = false;
    }
    Refresh();
    _isInFixedStep = true;
}

void PhysicsWorld::Step(float deltaTime) {
    Refresh();
    MakeMapWhenStill();
    _isInFixedStep = false;
    ++StepCount;
    for (Body* body : Bodies) {
        BodyState& state = *body->_state;
        if (body->Kinematic) continue;
        btRigidBody& rigid = *state.Rigid;
        rigid.setLinearVelocity(rigid.getLinearVelocity() * std::max(0.0f, 1 - body->LinearDamping * deltaTime));
        rigid.setAngularVelocity(rigid.getAngularVelocity() * std::max(0.0f, 1 - body->AngularDamping * deltaTime));
        state.VelocityBefore = FromBullet(rigid.getLinearVelocity());
        state.SpinBefore = FromBullet(rigid.getAngularVelocity());
    }

    World->stepSimulation(deltaTime, 0);  // 0: a single step of just this length
    MoveObjects();
    for (Collider* trigger : Triggers)
        if (trigger->_body) CarryTrigger(*trigger);
    ReportTriggers();
    ReportContacts();
}

// The map answers questions about the fixed world quickly, but takes long to make. So it is made only when the fixed
// world hasn't changed for a whole step.
void PhysicsWorld::MakeMapWhenStill() {
    const bool hasHeldStill = _lastStepVersion == FixedVersion;
    _lastStepVersion = FixedVersion;
    const bool isMapUpToDate = _mapVersion == FixedVersion;
    if (!hasHeldStill || isMapUpToDate) return;
    _map.emplace(Fixed);
    _mapVersion = FixedVersion;
}

void PhysicsWorld::MoveObjects() {
    for (Body* body : Bodies) {
        BodyState& state = *body->_state;
        if (body->Kinematic) continue;
        btRigidBody& rigid = *state.Rigid;
        const float spin = rigid.getAngularVelocity().length();
        if (spin > state.MaxSpin) rigid.setAngularVelocity(rigid.getAngularVelocity() * (state.MaxSpin / spin));
        state.LastPosition = state.Position;
        state.LastRotation = state.Rotation;
        if (!rigid.isActive()) continue;  // it sleeps where it is
        const btTransform& place = rigid.getWorldTransform();
        state.Rotation = FromBullet(place.getRotation());
        state.Position = FromBullet(place.getOrigin()) - state.Rotation * state.CenterOfMass();
        MoveObject(*body, state.Position, state.Rotation);
        rigid.getAabb(state.Min, state.Max);
    }
}

void PhysicsWorld::PlaceForDrawing(float fraction) {
    for (Body* body : Bodies) {
        const BodyState& state = *body->_state;
        if (!IsOnItsWay(*body)) continue;
        MoveObject(*body, Lerp(state.LastPosition, state.Position, fraction),
                   Slerp(state.LastRotation, state.Rotation, fraction));
    }
}

// Questions to the world.

Collider* PhysicsWorld::ColliderOf(const btCollisionObject* object, int child) {
    if (object->getUserIndex() != OfBody) return static_cast<Collider*>(object->getUserPointer());
    // A body's shape has a child for each of its colliders, in the same order. A contact that names no child has -1: it
    // counts for the first collider.
    const auto& colliders = static_cast<Body*>(object->getUserPointer())->_state->Colliders;
    const auto index = static_cast<std::size_t>(std::max(child, 0));
    return index < colliders.size() ? colliders[index] : nullptr;
}

int PhysicsWorld::CollidingWith(int layers) {
    LayerMask mask = 0;
    for (int layer = 0; layer < 32; ++layer)
        if (static_cast<LayerMask>(layers) >> layer & 1u) mask |= Physics::CollidingLayers(layer);
    return static_cast<int>(mask);
}

btTransform PhysicsWorld::PlaceOf(const Collider& collider) {
    if (const Body* body = collider._body) {
        const BodyState& state = *body->_state;
        btTransform fromCenter = collider._state->InBody;
        fromCenter.setOrigin(fromCenter.getOrigin() - ToBullet(state.CenterOfMass()));
        return state.Rigid->getWorldTransform() * fromCenter;
    }
    const Object& owner = collider.Owner();
    return btTransform(ToBullet(owner.Rotation()), ToBullet(owner.ToWorld(collider.Center)));
}

// Two boxes are apart when there is a gap between them in some direction. It is enough to try the directions of both
// boxes' edges, and each direction that is at right angles to one edge of `a` and one edge of `b`.
static bool BoxesMeet(const btBoxShape& a, const btTransform& placeA, const btBoxShape& b, const btTransform& placeB) {
    const btVector3 halfA = a.getHalfExtentsWithMargin(), halfB = b.getHalfExtentsWithMargin();
    const btVector3 between = placeB.getOrigin() - placeA.getOrigin();
    const auto edgeOfA = [&](int i) { return placeA.getBasis().getColumn(i); };
    const auto edgeOfB = [&](int i) { return placeB.getBasis().getColumn(i); };
    const auto isGapIn = [&](const btVector3& direction) {
        float reach = 0;  // of both boxes from their centres
        for (int i = 0; i < 3; ++i)
            reach += halfA[i] * std::abs(edgeOfA(i).dot(direction)) + halfB[i] * std::abs(edgeOfB(i).dot(direction));
        return std::abs(between.dot(direction)) > reach;
    };
    for (int i = 0; i < 3; ++i)
        if (isGapIn(edgeOfA(i)) || isGapIn(edgeOfB(i))) return false;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const btVector3 direction = edgeOfA(i).cross(edgeOfB(j));
            // Parallel edges have no such direction of their own: their cross product is nearly zero.
            const bool areParallel = direction.length2() <= 1e-4f;
            if (!areParallel && isGapIn(direction)) return false;
        }
    return true;
}

bool PhysicsWorld::Overlaps(Collider& collider, const btConvexShape& shape, const btTransform& place) {
    const btCollisionShape* own = collider._state->Shape.get();
    if (!own || !own->isConvex()) return false;
    const btTransform ownPlace = PlaceOf(collider);
    if (own->getShapeType() == BOX_SHAPE_PROXYTYPE && shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
        return BoxesMeet(static_cast<const btBoxShape&>(*own), ownPlace, static_cast<const btBoxShape&>(shape), place);
    btGjkEpaSolver2::sResults results;
    const bool areApart = btGjkEpaSolver2::Distance(static_cast<const btConvexShape*>(own), ownPlace, &shape, place,
                                                    ownPlace.getOrigin() - place.getOrigin(), results);
    return !areApart;
}

bool PhysicsWorld::IsNear(BodyState& body, const Collider& mesh) const {
    const FixedMap* map = Map();
    if (!map) return true;  // without a map nobody knows, so the library must look at the mesh itself
    if (body.NearStep != StepCount) {
        FindNear(body, *map);
        body.NearStep = StepCount;
    }
    return std::ranges::count(body.Near, &mesh) > 0;
}

// Lists the meshes that the body may touch in this step.
void PhysicsWorld::FindNear(BodyState& body, const FixedMap& map) {
    constexpr float Margins = 0.12f;  // metres: the margins of both shapes, and what the library counts as touching
    const Vector3 margins = Vector3::One * Margins;
    const Bounds box{FromBullet(body.Min) - margins, FromBullet(body.Max) + margins};
    body.Near.clear();
    const auto addOwner = [&](const FixedMap::Face& face, const Bounds&) {
        if (!std::ranges::count(body.Near, face.Owner)) body.Near.push_back(face.Owner);
    };
    map.Visit(box, AllLayers, addOwner, [](const FixedMap::Solid&) {});
}

}  // namespace engine
