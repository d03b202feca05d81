#include "vehicle/drive/parts/CarBalance.h"

#include <algorithm>

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static constexpr float SafeTilt = 0.84f;     // cosine of the tilt up to which springs right a car that flies
static constexpr float SafeLean = 0.978f;    // the same for one that doesn't, off the road: 12 degrees
static constexpr float CatchingSpin = 2.5f;  // radians a second, back onto the wheels
static constexpr float CatchingForce = 100;  // radians a second squared; more than two cars that wedge each other
static constexpr float Pushed = 0.5f;        // seconds after it touched another car or a wall
static constexpr float MostLift = 0.5f;      // metres a second off the road, for who is pushed

Vector3 CarBalance::Road() const {
    Vector3 normal;
    for (const Drv_WheelCollider* wheel : _car.allWheelColliders) normal += wheel->WheelCollider()->wheelHit.normal;
    return normal == Vector3::Zero ? Vector3::Up : Normalized(normal);
}

// A hit from the side tips a car easily, and nobody wants to lie on the roof for seconds. Who runs into a wall on a
// banked road, or into another car, would fly over it, too.
void CarBalance::CatchFromTipping() {
    if (_car.rigid().Kinematic) return;
    const bool isPushed = _car.Bumper.SinceTouch() < Pushed, flies = !isPushed && !_car.IsGrounded();
    const Vector3 road = flies ? Vector3::Up : Road();
    const Vector3 velocity = _car.rigid().Velocity();
    const float lift = Dot(velocity, road) - MostLift;
    if (isPushed && lift > 0) _car.rigid().SetVelocity(velocity - road * lift);
    const Vector3 up = _car.rigid().StepRotation() * Vector3::Up;
    if (Dot(up, road) > (flies ? SafeTilt : SafeLean)) return;
    Vector3 spin = _car.rigid().AngularVelocity();
    const Vector3 axis = Normalized(Cross(up, road));
    const float missing = CatchingSpin - Dot(spin, axis);
    if (missing <= 0) return;
    spin += axis * std::min(missing, CatchingForce * Time::Delta());
    _car.rigid().SetAngularVelocity(spin);
}

void CarBalance::ResetWhenRolledOver() {
    if (_car.speed() >= 5 || _car.rigid().Kinematic || !Drv_Settings::Instance().autoReset) return;
    const Vector3 angles = _car.rigid().StepRotation().EulerAngles();
    if (angles.Z <= 60 || angles.Z >= 300) return;
    _resetTime += Time::Delta();
    if (_resetTime <= 3) return;
    _resetTime = 0;
    _car.Stunts.ForbidAir();
    _car.rigid().Teleport(_car.rigid().StepPosition() + Vector3{0, 3, 0}, Quaternion::Euler(0, angles.Y, 0));
}

bool CarBalance::IsUpSideDown() const { return (_car.rigid().StepRotation() * Vector3::Up).Y < -0.2f; }

}  // namespace vexa
