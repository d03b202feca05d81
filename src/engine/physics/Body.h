#pragma once

#include <cstdint>
#include <memory>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

class Collider;
struct BodyState;  // in PhysicsWorld.h

enum class Push {
    Force,     // newtons, over the coming step
    Impulse,   // newton seconds, at once
    Velocity,  // metres a second, at once, whatever the mass
};

// The directions in which a body may not move or turn, joined by |.
enum BodyLock : std::uint32_t {
    LockNone = 0,
    LockPositionX = 1,
    LockPositionY = 2,
    LockPositionZ = 4,
    LockRotationX = 8,
    LockRotationY = 16,
    LockRotationZ = 32,
    LockPosition = LockPositionX | LockPositionY | LockPositionZ,
    LockRotation = LockRotationX | LockRotationY | LockRotationZ,
    LockAll = LockPosition | LockRotation,
};

// Moves its object by the laws of motion, together with all colliders in its tree. Inside OnFixedStep the object stands
// where the last physics step left it. Most pictures are drawn at a moment between two steps. For these the object is
// put somewhere between its place before the last step and its place after it, so that it moves smoothly.
class Body : public Component {
public:
    float Mass = 1;
    float LinearDamping = 0;  // share of the speed lost in a second
    float AngularDamping = 0.05f;
    bool UseGravity = true;  // a change after the body's first step counts once SetMass is called
    bool Kinematic = false;  // goes where it is put, and pushes what it meets
    std::uint32_t Locks = LockNone;

    // These set the fields above and tell the physics, which doesn't notice a change of the field alone.
    void SetMass(float mass);
    void SetKinematic(bool kinematic);
    void SetLocks(std::uint32_t locks);

    // Relative to the object's origin. Until it is set, the middle of the colliders.
    Vector3 CenterOfMass() const;
    void SetCenterOfMass(Vector3 local);
    Vector3 WorldCenterOfMass() const;
    // The moments of inertia about the local axes, in kg m2. Until they are set, the body turns like a solid box that
    // is just large enough for its colliders.
    Vector3 Inertia() const;
    void SetInertia(Vector3 inertia);

    Vector3 Velocity() const;  // of the centre of mass
    void SetVelocity(Vector3 velocity);
    Vector3 AngularVelocity() const;  // radians a second, about the world's axes
    void SetAngularVelocity(Vector3 velocity);
    void SetMaxAngularVelocity(float radiansPerSecond);
    // The velocity of the body's point that is at this place now.
    Vector3 PointVelocity(Vector3 worldPoint) const;

    void PushBy(Vector3 amount, Push kind = Push::Force);
    void PushAt(Vector3 amount, Vector3 worldPoint, Push kind = Push::Force);

    // Where the last physics step left the body, however the object is drawn.
    Vector3 StepPosition() const;
    Quaternion StepRotation() const;
    // Puts the body at this place at once. Moving its object does the same.
    void Teleport(Vector3 position, Quaternion rotation);

    // From now on the body has this friction, whatever the Surface of its colliders says.
    void SetFriction(float friction);

    // The direction that points away from the ground or the wall that the body touched in the last step. Zero when the
    // body touched nothing, or only other bodies.
    Vector3 ContactNormal() const;
    // How fast the body slid along the ground, a wall or another body in the last step, in metres a second.
    float Rubbing() const;

    bool IsSleeping() const;
    void Wake();

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    Body();
    ~Body() override;

    static void Describe(auto& type) {
        type.Field("Mass", &Body::Mass);
        type.Field("LinearDamping", &Body::LinearDamping);
        type.Field("AngularDamping", &Body::AngularDamping);
        type.Field("UseGravity", &Body::UseGravity);
        type.Field("Kinematic", &Body::Kinematic);
        type.Field("Locks", &Body::Locks);
    }

private:
    friend class Physics;
    friend class Collider;
    friend struct PhysicsWorld;
    std::unique_ptr<BodyState> _state;
};

}  // namespace engine
