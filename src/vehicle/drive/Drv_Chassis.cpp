#include "vehicle/drive/Drv_Chassis.h"

#include <algorithm>

#include "engine/graphics/MeshRenderer.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<Drv_Chassis> registered("Drv_Chassis");

// The springs that carry the visible body.
static constexpr float SwayStiffness = 160;
static constexpr float SwayDamping = 14;
static constexpr float RollPerAcceleration = 0.28f;   // degrees for each m/s2
static constexpr float PitchPerAcceleration = 0.16f;  // degrees for each m/s2
static constexpr float MostPitch = 3;                 // degrees
// Degrees a second: for each metre a second that a hit takes, and at most.
static constexpr float JoltPerSpeed = 7, MostJolt = 110;

void Drv_Chassis::MyStart(bool previewCar) {
    _car = Owner().GetInParents<Drv_CarControllerV3>();
    TakeColliders();
    _sways = _car && _car->IsPlayer && !previewCar;
}

// The colliders move from the body, which sways, to an object that is fixed to the car.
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
        // Of the copy only the colliders are wanted.
        for (Component* component : std::vector<Component*>(copy.Components()))
            if (!dynamic_cast<Collider*>(component)) copy.Remove(*component);
        from.Remove(*collider);
    }
    colliders.SetLayer(car.Layer(), WithChildren);
}

void Drv_Chassis::MyUpdate() {
    const float time = Time::Delta();
    if (!_sways || !_car || time <= 0) return;
    const Vector3 velocity = _car->rigid().Velocity();
    const Vector3 acceleration = _car->Owner().Rotation().Inverse() * ((velocity - _lastVelocity) / time);
    _lastVelocity = velocity;
    // Smoothed: the speed changes in physics steps, not in each frame.
    _pull = Lerp(_pull, acceleration, time * 12);
    const float step = std::min(time, 0.04f);  // in a longer one, the springs would swing up
    const auto sway = [step](float& angle, float& rate, float rest) {
        rate += ((rest - angle) * SwayStiffness - rate * SwayDamping) * step;
        angle += rate * step;
    };
    const float most = ChassisJointMaxZRotation;
    sway(_roll, _rollRate, std::clamp(_pull.X * RollPerAcceleration, -most, most));
    sway(_pitch, _pitchRate, std::clamp(-_pull.Z * PitchPerAcceleration, -MostPitch, MostPitch));
    _roll = std::clamp(_roll, -most, most);  // also after a jolt; the pitch may then go beyond MostPitch
    Owner().SetLocalRotation(Quaternion::Euler(_pitch, 0, _roll));
}

void Drv_Chassis::Jolt(Vector3 lost) {
    _pitchRate += std::clamp(lost.Z * JoltPerSpeed, -MostJolt, MostJolt);
    _rollRate -= std::clamp(lost.X * JoltPerSpeed, -MostJolt, MostJolt);
}

void Drv_Chassis::SetPlayerCarVisible(bool visible) {
    _isVisible = visible;
    Body* body = Owner().GetInParents<Body>();
    if (!body) return;
    for (MeshRenderer* renderer : body->Owner().GetAllInChildren<MeshRenderer>(InactiveToo))
        renderer->SetEnabled(visible);
    body->SetKinematic(!visible);  // a hidden car stays where it is
}

}  // namespace vexa
