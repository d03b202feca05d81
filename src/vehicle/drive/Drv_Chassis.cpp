#include "vehicle/drive/Drv_Chassis.h"

#include <algorithm>

#include "engine/graphics/MeshRenderer.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<Drv_Chassis> registered("Drv_Chassis");

// The physics move the car as a whole. The body that the player sees sways on it, as if it stood on springs: it rolls
// to the side in bends, and pitches, so that the nose dips, when the car brakes.

void Drv_Chassis::MyStart(bool previewCar) {
    _car = Owner().GetInParents<Drv_CarControllerV3>();
    TakeColliders();
    _sways = _car && _car->IsPlayer && !previewCar;
}

// The body comes with colliders, the shapes that other cars and walls meet. They mustn't sway with it. So they move to
// an object of their own, which is fixed to the car.
void Drv_Chassis::TakeColliders() {
    Body* body = Owner().GetInParents<Body>();
    if (!body) return;
    Object& car = body->Owner();
    if (Object* before = car.Find("Colliders")) before->DestroyNow();
    Object& colliders = Object::Create("Colliders", &car);
    colliders.Tag = "Vehicle";
    for (Collider* collider : Owner().GetAllInChildren<Collider>()) {
        Object& from = collider->Owner();
        Object& copy = *Clone(from, &colliders);
        copy.SetPlace(from.Position(), from.Rotation());
        // Each of these objects has one collider. Of the copy, only that is wanted.
        for (Component* component : std::vector<Component*>(copy.Components()))
            if (!dynamic_cast<Collider*>(component)) copy.Remove(*component);
        from.Remove(*collider);
    }
    colliders.SetLayer(car.Layer(), WithChildren);
}

void Drv_Chassis::Sway::Swing(float rest, float seconds) {
    constexpr float Stiffness = 160, Damping = 14;
    Rate += ((rest - Angle) * Stiffness - Rate * Damping) * seconds;
    Angle += Rate * seconds;
}

void Drv_Chassis::MyUpdate() {
    constexpr float RollPerAcceleration = 0.28f, PitchPerAcceleration = 0.16f;  // degrees for each m/s2
    constexpr float MostPitch = 3;  // degrees; for a moment, the springs may swing further
    const float time = Time::Delta();
    if (!_sways || !_car || time <= 0) return;
    const Vector3 velocity = _car->rigid().Velocity();
    const Vector3 acceleration = _car->Owner().Rotation().Inverse() * ((velocity - _lastVelocity) / time);
    _lastVelocity = velocity;
    // Smoothed: the speed changes in physics steps, not in each frame.
    _pull = Lerp(_pull, acceleration, time * 12);
    const float step = std::min(time, 0.04f);  // in longer steps the springs would swing more and more
    const float mostRoll = ChassisJointMaxZRotation;
    _roll.Swing(std::clamp(_pull.X * RollPerAcceleration, -mostRoll, mostRoll), step);
    _pitch.Swing(std::clamp(-_pull.Z * PitchPerAcceleration, -MostPitch, MostPitch), step);
    // Springs swing beyond the angle at which they come to rest. The pitch may do so, but the roll stays within its
    // limit.
    _roll.Angle = std::clamp(_roll.Angle, -mostRoll, mostRoll);
    Owner().SetLocalRotation(Quaternion::Euler(_pitch.Angle, 0, _roll.Angle));
}

void Drv_Chassis::Jolt(Vector3 lost) {
    constexpr float PerSpeed = 7;  // degrees a second for each metre a second that the car lost as it hit something
    constexpr float Most = 110;    // degrees a second
    _pitch.Rate += std::clamp(lost.Z * PerSpeed, -Most, Most);
    _roll.Rate -= std::clamp(lost.X * PerSpeed, -Most, Most);
}

void Drv_Chassis::SetPlayerCarVisible(bool visible) {
    _isVisible = visible;
    Body* body = Owner().GetInParents<Body>();
    if (!body) return;
    for (MeshRenderer* renderer : body->Owner().GetAllInChildren<MeshRenderer>(InactiveToo))
        renderer->SetEnabled(visible);
    // A car is hidden after it has left the road, until it is put back. Meanwhile no force may move it.
    body->SetKinematic(!visible);
}

}  // namespace vexa
