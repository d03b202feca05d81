#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include <algorithm>
#include <utility>

#include "engine/physics/MeetingRules.h"
#include "engine/scene/Object.h"
#include "engine/scene/ObjectChanges.h"

namespace engine {

namespace {

// Taken from the objects: in the world matrix the scale trembles as an object turns, and each change of it would make a
// body's shape anew.
Vector3 WorldScale(const Object& object) {
    Vector3 scale = Vector3::One;
    for (const Object* at = &object; at; at = at->Parent()) scale = scale * at->LocalScale();
    return scale;
}

// Where the collider stands in its body's object. `scale` becomes that of the collider's shape in the world.
btTransform PlaceInBody(const Collider& collider, const Object& body, Vector3& scale) {
    Vector3 position = collider.Center;
    Quaternion rotation;
    scale = Vector3::One;
    for (const Object* at = &collider.Owner(); at != &body; at = at->Parent()) {
        position = at->LocalPosition() + at->LocalRotation() * (at->LocalScale() * position);
        rotation = at->LocalRotation() * rotation;
        scale = scale * at->LocalScale();
    }
    const Vector3 own = WorldScale(body);
    scale = scale * own;
    return btTransform(ToBullet(rotation), ToBullet(position * own));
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
    // The usual pools fill eight megabytes before the first picture; these grow when a race needs more.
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
    ++FixedVersion;
    Changed = true;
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

void PhysicsWorld::StartAnew() {
    const bool isNew = StepCount == 0 && Bodies.empty() && Fixed.empty();
    if (isNew) return;
    // Only a new world of the library remembers nothing of earlier steps.
    DropWorld();
    MakeWorld();
    for (Collider* collider : Fixed) collider->_state->PlaceVersion = 0;
    for (Body* body : Bodies) {
        std::optional<btRigidBody>& rigid = body->_state->Rigid;
        const btVector3 velocity = rigid->getLinearVelocity(), spin = rigid->getAngularVelocity();
        rigid.emplace(1.0f, nullptr, &body->_state->Shape);  // BuildShape will set its mass
        body->SetLocks(body->Locks);
        rigid->setLinearVelocity(velocity);
        rigid->setAngularVelocity(spin);
        AddToWorld(*body);
    }
}

Collider* PhysicsWorld::ColliderOf(const btCollisionObject* object, int child) {
    if (object->getUserIndex() != OfBody) return static_cast<Collider*>(object->getUserPointer());
    const auto& colliders = static_cast<Body*>(object->getUserPointer())->_state->Colliders;
    const auto index = static_cast<std::size_t>(std::max(child, 0));
    return index < colliders.size() ? colliders[index] : nullptr;
}

int PhysicsWorld::MaskOf(int layers) {
    LayerMask mask = 0;
    for (int layer = 0; layer < 32; ++layer)
        if (static_cast<LayerMask>(layers) >> layer & 1u) mask |= Physics::CollidingLayers(layer);
    return static_cast<int>(mask);
}

btTransform PhysicsWorld::PlaceOf(const Collider& collider) {
    if (const Body* body = collider._body) {
        const BodyState& state = *body->_state;
        btTransform local = collider._state->InBody;
        local.setOrigin(local.getOrigin() - ToBullet(state.CenterOfMass()));
        return state.Rigid->getWorldTransform() * local;
    }
    const Object& owner = collider.Owner();
    return btTransform(ToBullet(owner.Rotation()), ToBullet(owner.ToWorld(collider.Center)));
}

// Two boxes are apart when they lie apart along a side of one of them, or along a line square to a side of each.
static bool BoxesMeet(const btBoxShape& a, const btTransform& placeA, const btBoxShape& b, const btTransform& placeB) {
    const btVector3 halfA = a.getHalfExtentsWithMargin(), halfB = b.getHalfExtentsWithMargin();
    const btVector3 between = placeB.getOrigin() - placeA.getOrigin();
    const auto areApartAlong = [&](const btVector3& way) {
        float reach = 0;
        for (int i = 0; i < 3; ++i)
            reach += halfA[i] * std::abs(placeA.getBasis().getColumn(i).dot(way)) +
                     halfB[i] * std::abs(placeB.getBasis().getColumn(i).dot(way));
        return std::abs(between.dot(way)) > reach;
    };
    for (int i = 0; i < 3; ++i)
        if (areApartAlong(placeA.getBasis().getColumn(i)) || areApartAlong(placeB.getBasis().getColumn(i)))
            return false;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            // No single line is square to two sides that run alike.
            if (const btVector3 way = placeA.getBasis().getColumn(i).cross(placeB.getBasis().getColumn(j));
                way.length2() > 1e-4f && areApartAlong(way))
                return false;
    return true;
}

bool PhysicsWorld::Overlaps(Collider& collider, const btConvexShape& shape, const btTransform& place) {
    const btCollisionShape* own = collider._state->Shape.get();
    if (!own || !own->isConvex()) return false;
    const btTransform at = PlaceOf(collider);
    if (own->getShapeType() == BOX_SHAPE_PROXYTYPE && shape.getShapeType() == BOX_SHAPE_PROXYTYPE)
        return BoxesMeet(static_cast<const btBoxShape&>(*own), at, static_cast<const btBoxShape&>(shape), place);
    btGjkEpaSolver2::sResults results;
    // The library finds no distance between shapes that overlap.
    return !btGjkEpaSolver2::Distance(static_cast<const btConvexShape*>(own), at, &shape, place,
                                      at.getOrigin() - place.getOrigin(), results);
}

bool PhysicsWorld::IsNear(BodyState& body, const Collider& mesh) const {
    constexpr float Margins = 0.12f;  // metres: the margins of both shapes, and what the library counts as touching
    const FixedMap* map = Map();
    if (!map) return true;
    if (std::exchange(body.NearStep, StepCount) != StepCount) {
        body.Near.clear();
        const Vector3 margins = Vector3::One * Margins;
        const Bounds box{FromBullet(body.Min) - margins, FromBullet(body.Max) + margins};
        const auto add = [&](const FixedMap::Face& face, const Bounds&) {
            if (!std::ranges::count(body.Near, face.Owner)) body.Near.push_back(face.Owner);
        };
        map->Visit(box, AllLayers, add, [](const FixedMap::Solid&) {});
    }
    return std::ranges::count(body.Near, &mesh) > 0;
}

void PhysicsWorld::Add(Collider& collider) {
    Changed = true;
    ColliderState& state = *collider._state;
    if (state.InWorld) return;
    state.InWorld = true;
    state.PlaceVersion = 0;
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
        std::erase(collider._body->_state->Colliders, &collider);
        // The body's shape still has the collider's shape as a child, and mustn't keep it.
        BuildShape(*collider._body);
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

void PhysicsWorld::Add(Body& body) {
    BodyState& state = *body._state;
    if (state.InWorld) return;
    AddToWorld(body);
    Bodies.push_back(&body);
    // Colliders that stood here before the body came are its own from now on, and may need another shape.
    for (Collider* collider : body.Owner().GetAllInChildren<Collider>()) {
        if (!collider->_state->InWorld || collider->Owner().GetInParents<Body>() != &body) continue;
        Remove(*collider);
        collider->_state->Shape.reset();
        Add(*collider);
    }
}

void PhysicsWorld::AddToWorld(Body& body) {
    BodyState& state = *body._state;
    Changed = true;
    state.InWorld = true;
    state.NearStep = 0;
    state.WrittenVersion = 0;
    state.ShapeChanged = true;
    state.Rigid->setUserPointer(&body);
    state.Rigid->setUserIndex(OfBody);
    state.Position = state.LastPosition = body.Owner().Position();
    state.Rotation = state.LastRotation = body.Owner().Rotation();
    state.Layers = 1 << (body.Owner().Layer() & 31);
    World->addRigidBody(&*state.Rigid, state.Layers, MaskOf(state.Layers));
}

void PhysicsWorld::Remove(Body& body) {
    BodyState& state = *body._state;
    if (!state.InWorld) return;
    std::erase(Bodies, &body);
    World->removeRigidBody(&*state.Rigid);
    state.InWorld = false;
    // Without the body, its colliders belong to the fixed world. They are listed first, as Remove and Add change the
    // lists.
    const std::vector<Collider*> colliders = state.Colliders;
    std::vector<Collider*> triggers;
    for (Collider* trigger : Triggers)
        if (trigger->_body == &body) triggers.push_back(trigger);
    for (const auto& list : {colliders, triggers}) {
        for (Collider* collider : list) {
            Remove(*collider);
            collider->_state->Shape.reset();
            Add(*collider);
        }
    }
}

void PhysicsWorld::SetMass(Body& body) {
    BodyState& state = *body._state;
    if (body.Kinematic) {
        state.Rigid->setMassProps(0, {0, 0, 0});
        state.Rigid->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
        state.Rigid->setActivationState(DISABLE_DEACTIVATION);
        return;
    }
    btVector3 inertia(0.4f, 0.4f, 0.4f);  // of a ball with a radius of one metre, while there are no colliders
    inertia *= body.Mass;
    if (state.Inertia)
        inertia = ToBullet(*state.Inertia);
    else if (state.Shape.getNumChildShapes() > 0)
        state.Shape.calculateLocalInertia(body.Mass, inertia);
    state.Rigid->setCollisionFlags(btCollisionObject::CF_DYNAMIC_OBJECT);
    state.Rigid->forceActivationState(ACTIVE_TAG);
    state.Rigid->setMassProps(std::max(body.Mass, 0.001f), inertia);
    state.Rigid->updateInertiaTensor();
    state.Rigid->setFlags(body.UseGravity ? 0 : BT_DISABLE_WORLD_GRAVITY);
    state.Rigid->setGravity(body.UseGravity ? ToBullet(Gravity) : btVector3(0, 0, 0));
}

void PhysicsWorld::BuildShape(Body& body) {
    BodyState& state = *body._state;
    while (state.Shape.getNumChildShapes() > 0)
        state.Shape.removeChildShapeByIndex(state.Shape.getNumChildShapes() - 1);
    Bounds bounds;
    state.Layers = 0;
    // Makes the shapes that are missing. A collider that can have none, as one with an empty mesh, is left out.
    std::erase_if(state.Colliders, [&](Collider* collider) {
        ColliderState& own = *collider->_state;
        Vector3 scale;
        own.InBody = PlaceInBody(*collider, body.Owner(), scale);
        if (!own.Shape) own.Shape = collider->MakeShape(scale);
        if (own.Shape) own.Shape->setUserPointer(collider);
        return !own.Shape;
    });
    for (Collider* collider : state.Colliders) {
        ColliderState& own = *collider->_state;
        own.Layer = collider->Owner().Layer();
        state.Layers |= 1 << (own.Layer & 31);
        btVector3 min, max;
        own.Shape->getAabb(own.InBody, min, max);
        bounds.Add(FromBullet(min));
        bounds.Add(FromBullet(max));
    }
    state.ShapeCenter = bounds.IsEmpty() ? Vector3::Zero : bounds.Center();
    const btVector3 center = ToBullet(state.CenterOfMass());
    for (Collider* collider : state.Colliders) {
        btTransform local = collider->_state->InBody;
        local.setOrigin(local.getOrigin() - center);
        state.Shape.addChildShape(local, collider->_state->Shape.get());
    }
    if (state.Layers == 0) state.Layers = 1 << (body.Owner().Layer() & 31);
    SetSurfaceOf(*state.Rigid, state.Colliders.empty() ? nullptr : state.Colliders[0]->_surface);
    if (state.Friction) state.Rigid->setFriction(*state.Friction);
    state.ShapeChanged = false;
    if (!state.InWorld) return;
    // Pairs and contacts are made anew: they refer to the shape's children by number.
    World->removeRigidBody(&*state.Rigid);
    SetMass(body);
    World->addRigidBody(&*state.Rigid, state.Layers, MaskOf(state.Layers));
    state.WrittenVersion = 0;
}

void PhysicsWorld::RefreshFixed(Collider& collider) {
    ColliderState& state = *collider._state;
    const Object& owner = collider.Owner();
    const std::uint32_t version = owner.PlaceVersion();
    if (state.PlaceVersion == version && state.Layer == owner.Layer()) return;
    if (!state.Shape) {
        state.Shape = collider.MakeShape(WorldScale(owner));
        if (!state.Shape) {  // an empty mesh
            state.PlaceVersion = version;
            return;
        }
        state.Shape->setUserPointer(&collider);
    }
    const btTransform transform = PlaceOf(collider);
    state.Shape->getAabb(transform, state.Min, state.Max);
    const bool sameLayer = state.Layer == owner.Layer();
    state.Layer = owner.Layer();
    state.PlaceVersion = version;
    if (collider.IsTrigger) return;
    ++FixedVersion;
    if (state.Object && !sameLayer) {
        World->removeCollisionObject(state.Object.get());
        state.Object.reset();
    }
    if (!state.Object) return AddFixedObject(collider, transform);
    state.Object->setWorldTransform(transform);
    World->updateSingleAabb(state.Object.get());
}

void PhysicsWorld::AddFixedObject(Collider& collider, const btTransform& transform) {
    ColliderState& state = *collider._state;
    state.Object = std::make_unique<btCollisionObject>();
    state.Object->setCollisionShape(state.Shape.get());
    state.Object->setWorldTransform(transform);
    state.Object->setUserPointer(&collider);
    // Only meshes ask to be told of each contact: see SmoothSeams.
    state.Object->setCollisionFlags(btCollisionObject::CF_STATIC_OBJECT |
                                    (state.Triangles ? btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK : 0));
    state.Object->forceActivationState(ISLAND_SLEEPING);  // else it keeps testing the bodies that sleep on it
    SetSurfaceOf(*state.Object, collider._surface);
    const int bit = 1 << (state.Layer & 31);
    World->addCollisionObject(state.Object.get(), bit, MaskOf(bit));
}

// A kinematic body that is moved before a step glides to its new place in the picture; when the place is farther away
// than this, the body jumps.
static constexpr float LongestGlide = 4;  // metres

void PhysicsWorld::RefreshBody(Body& body) {
    BodyState& state = *body._state;
    const auto hasChanged = [&](const Collider* collider) {
        Vector3 scale;
        return collider->_state->Layer != collider->Owner().Layer() ||
               !(PlaceInBody(*collider, body.Owner(), scale) == collider->_state->InBody);
    };
    state.ShapeChanged = state.ShapeChanged || std::ranges::any_of(state.Colliders, hasChanged);
    const Object& owner = body.Owner();
    const std::uint32_t version = owner.PlaceVersion();
    const bool wasMoved = version != state.WrittenVersion, hasNewShape = state.ShapeChanged;
    if (hasNewShape) BuildShape(body);
    if (!wasMoved && !hasNewShape) return;
    state.WrittenVersion = version;
    // Only a place that the game has set counts. Between two steps the object stands where it is drawn, which isn't
    // where the body is.
    if (wasMoved) {
        // Moved in a fixed step it glides, moved at any other time it jumps.
        state.IsCarried = body.Kinematic && _isBeforeStep && Distance(owner.Position(), state.Position) < LongestGlide;
        state.LastPosition = state.IsCarried ? state.Position : owner.Position();
        state.LastRotation = state.IsCarried ? state.Rotation : owner.Rotation();
        state.Position = owner.Position();
        state.Rotation = owner.Rotation();
    }
    const btTransform transform(ToBullet(state.Rotation),
                                ToBullet(state.Position + state.Rotation * state.CenterOfMass()));
    state.Rigid->setWorldTransform(transform);
    if (!body.Kinematic) {
        state.Rigid->setInterpolationWorldTransform(transform);
        state.Rigid->activate();
    }
    state.Rigid->updateInertiaTensor();
    World->updateSingleAabb(&*state.Rigid);
    state.Rigid->getAabb(state.Min, state.Max);
}

void PhysicsWorld::Refresh() {
    if (!Changed && _seenChanges == ObjectChanges) return;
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

void PhysicsWorld::CarryTrigger(Collider& trigger) {
    Vector3 scale;
    ColliderState& state = *trigger._state;
    state.InBody = PlaceInBody(trigger, trigger._body->Owner(), scale);
    if (!state.Shape) state.Shape = trigger.MakeShape(scale);
    if (!state.Shape) return;
    state.Shape->getAabb(PlaceOf(trigger), state.Min, state.Max);
    state.Layer = trigger.Owner().Layer();
}

// True when the body stands elsewhere than a step before, and the game hasn't moved its object since.
static bool Glides(const Body& body, const BodyState& state) {
    return (!body.Kinematic || state.IsCarried) && body.Owner().PlaceVersion() == state.WrittenVersion &&
           !(state.Position == state.LastPosition && state.Rotation == state.LastRotation);
}

// Objects go back from where they were drawn to where their bodies are.
void PhysicsWorld::BeforeStep() {
    for (Body* body : Bodies) {
        BodyState& state = *body->_state;
        if (!Glides(*body, state)) continue;
        const UncountedMoves own;  // else Refresh would look through the world for this move
        body->Owner().SetPlace(state.Position, state.Rotation);
        state.WrittenVersion = body->Owner().PlaceVersion();
        state.IsCarried = false;
    }
    Refresh();
    _isBeforeStep = true;
}

void PhysicsWorld::PlaceForDrawing(float fraction) {
    const UncountedMoves own;
    for (Body* body : Bodies) {
        BodyState& state = *body->_state;
        if (!Glides(*body, state)) continue;
        body->Owner().SetPlace(Lerp(state.LastPosition, state.Position, fraction),
                               Slerp(state.LastRotation, state.Rotation, fraction));
        state.WrittenVersion = body->Owner().PlaceVersion();
    }
}

void PhysicsWorld::MakeMapWhenStill() {
    const bool heldStill = std::exchange(_lastStepVersion, FixedVersion) == FixedVersion;
    if (!heldStill || _mapVersion == FixedVersion) return;
    _map.emplace(Fixed);
    _mapVersion = FixedVersion;
}

void PhysicsWorld::Step(float deltaTime) {
    Refresh();
    MakeMapWhenStill();
    _isBeforeStep = false;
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

void PhysicsWorld::MoveObjects() {
    const UncountedMoves own;
    for (Body* body : Bodies) {
        BodyState& state = *body->_state;
        if (body->Kinematic) continue;
        btRigidBody& rigid = *state.Rigid;
        const float spin = rigid.getAngularVelocity().length();
        if (spin > state.MaxSpin) rigid.setAngularVelocity(rigid.getAngularVelocity() * (state.MaxSpin / spin));
        state.LastPosition = state.Position;
        state.LastRotation = state.Rotation;
        if (!rigid.isActive()) continue;
        const btTransform& transform = rigid.getWorldTransform();
        state.Rotation = FromBullet(transform.getRotation());
        state.Position = FromBullet(transform.getOrigin()) - state.Rotation * state.CenterOfMass();
        Object& owner = body->Owner();
        owner.SetPlace(state.Position, state.Rotation);
        state.WrittenVersion = owner.PlaceVersion();
        rigid.getAabb(state.Min, state.Max);
    }
}

}  // namespace engine
