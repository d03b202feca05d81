/*
 * Gives a game object a rigid body of the Bullet library, held in a BodyState that PhysicsWorld
 * works on too. Velocities, locks, friction and pushes go straight to the Bullet body. Changes to
 * the centre, the kinematic flag or the place are only marked in the state, and
 * PhysicsWorld::Refresh carries them out. A reader that depends on such changes therefore has to
 * refresh first, as CenterOfMass does. Being enabled or disabled adds the body to the world or
 * removes it.
 */
#include "engine/physics/Body.h"

#include "engine/base/Require.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Body> registered("Body");

// The rigid body keeps a pointer to Shape in the same state, so the state has to stay at one
// address for as long as the rigid body lives.
Body::Body() : _state(std::make_unique<BodyState>()) {
    // A mass and an inertia for the time being: PhysicsWorld::SetMass sets those that count.
    _state->Rigid.emplace(1.0f, nullptr, &_state->Shape, btVector3(0.4f, 0.4f, 0.4f));
}

Body::~Body() { PhysicsWorld::Instance().Remove(*this); }

// Locks is a plain field, so a value written straight into it reaches Bullet only through this
// call.
void Body::OnCreated() { SetLocks(Locks); }

void Body::OnEnabled() { PhysicsWorld::Instance().Add(*this); }

void Body::OnDisabled() { PhysicsWorld::Instance().Remove(*this); }

void Body::SetMass(float mass) {
    Mass = mass;
    PhysicsWorld::Instance().SetMass(*this);
}

void Body::SetKinematic(bool kinematic) {
    if (Kinematic == kinematic) return;
    Kinematic = kinematic;
    SetVelocity({});
    SetAngularVelocity({});
    _state->ShapeChanged = true;  // BuildShape then also tells the physics library whether the body is kinematic
    PhysicsWorld::Instance().Changed = true;
}

void Body::SetLocks(std::uint32_t locks) {
    Locks = locks;
    // A locked axis gets the factor 0, a free one 1. Locks = 17 (LockPositionX and LockRotationY)
    // gives linear (0, 1, 1) and angular (1, 0, 1).
    const auto free = [&](std::uint32_t lock) { return locks & lock ? 0.0f : 1.0f; };
    const btVector3 linear(free(LockPositionX), free(LockPositionY), free(LockPositionZ));
    const btVector3 angular(free(LockRotationX), free(LockRotationY), free(LockRotationZ));
    btRigidBody& rigid = *_state->Rigid;
    rigid.setLinearFactor(linear);
    rigid.setAngularFactor(angular);
    // The factors don't touch the present velocity, so motion along a newly locked axis is taken
    // out here.
    rigid.setLinearVelocity(rigid.getLinearVelocity() * linear);
    rigid.setAngularVelocity(rigid.getAngularVelocity() * angular);
}

Vector3 Body::CenterOfMass() const {
    PhysicsWorld::Instance().Refresh();
    return _state->CenterOfMass();
}

void Body::SetCenterOfMass(Vector3 local) {
    if (_state->Center == local) return;
    PhysicsWorld::Instance().Refresh();  // carries out all earlier changes first, with the old centre
    _state->Center = local;
    _state->ShapeChanged = true;
    PhysicsWorld::Instance().Changed = true;
}

// Bullet puts the origin of a rigid body at its centre of mass, not at the object's origin. Unlike
// CenterOfMass, this doesn't refresh first.
Vector3 Body::WorldCenterOfMass() const { return FromBullet(_state->Rigid->getWorldTransform().getOrigin()); }

Vector3 Body::Inertia() const {
    const btVector3 inverse = _state->Rigid->getInvInertiaDiagLocal();
    // Bullet stores inverses, with 0 for an axis that can't be turned. So 0.5 gives 2, and 0 stays
    // 0 instead of becoming infinite.
    const auto invert = [](float value) { return value > 0 ? 1 / value : 0.0f; };
    return {invert(inverse.x()), invert(inverse.y()), invert(inverse.z())};
}

void Body::SetInertia(Vector3 inertia) {
    _state->Inertia = inertia;
    PhysicsWorld::Instance().SetMass(*this);
}

Vector3 Body::Velocity() const { return FromBullet(_state->Rigid->getLinearVelocity()); }

// A number that isn't finite would spread to all that this body ever touches.
static void RequireFinite(Vector3 value) {
    // One sum tests all three: NaN or infinity in any component makes it non-finite, and
    // infinities of opposite sign add up to NaN.
    Require(std::isfinite(value.X + value.Y + value.Z), "a body moves by finite numbers");
}

void Body::SetVelocity(Vector3 velocity) {
    RequireFinite(velocity);
    _state->Rigid->setLinearVelocity(ToBullet(velocity) * _state->Rigid->getLinearFactor());
    // Setting zero doesn't wake a sleeping body.
    if (velocity != Vector3::Zero) Wake();
}

Vector3 Body::AngularVelocity() const { return FromBullet(_state->Rigid->getAngularVelocity()); }

void Body::SetAngularVelocity(Vector3 velocity) {
    RequireFinite(velocity);
    const float spin = Length(velocity);
    // Shortens the vector but keeps its axis: with MaxSpin 7, (0, 14, 0) becomes (0, 7, 0).
    if (spin > _state->MaxSpin) velocity *= _state->MaxSpin / spin;
    _state->Rigid->setAngularVelocity(ToBullet(velocity) * _state->Rigid->getAngularFactor());
    if (velocity != Vector3::Zero) Wake();
}

void Body::SetMaxAngularVelocity(float radiansPerSecond) { _state->MaxSpin = radiansPerSecond; }

Vector3 Body::PointVelocity(Vector3 worldPoint) const {
    // Turning adds angular velocity × arm: at spin (0, 2, 0), a point 1 m along x from the centre
    // gains (0, 0, -2).
    return Velocity() + Cross(AngularVelocity(), worldPoint - WorldCenterOfMass());
}

void Body::PushBy(Vector3 amount, Push kind) { PushAt(amount, WorldCenterOfMass(), kind); }

void Body::PushAt(Vector3 amount, Vector3 worldPoint, Push kind) {
    RequireFinite(amount + worldPoint);
    if (Kinematic) return;
    btRigidBody& rigid = *_state->Rigid;
    // Bullet wants the arm from the centre of mass, along the world's axes. PushBy makes it zero,
    // so its pushes cause no spin.
    const btVector3 arm = ToBullet(worldPoint - WorldCenterOfMass());
    rigid.activate();
    if (kind == Push::Force)
        rigid.applyForce(ToBullet(amount), arm);
    else
        rigid.applyImpulse(ToBullet(kind == Push::Velocity ? amount * Mass : amount), arm);
}

void Body::SetFriction(float friction) {
    _state->Friction = friction;
    _state->Rigid->setFriction(friction);
}

Vector3 Body::StepPosition() const { return _state->Position; }

Quaternion Body::StepRotation() const { return _state->Rotation; }

void Body::Teleport(Vector3 position, Quaternion rotation) {
    RequireFinite(position);
    Owner().SetPlace(position, rotation);
    _state->PlaceVersion = MustBePlaced;  // even if the object stood there already
    PhysicsWorld::Instance().Changed = true;
    // Refreshing at once lets the caller read the new place without waiting for a step.
    PhysicsWorld::Instance().Refresh();
}

Vector3 Body::ContactNormal() const { return Normalized(_state->ContactNormal); }

float Body::Rubbing() const { return _state->Rubbing; }

bool Body::IsSleeping() const { return !_state->Rigid->isActive(); }

void Body::Wake() { _state->Rigid->activate(); }

}  // namespace engine
