#include "vehicle/drive/parts/CarBalance.h"

#include <algorithm>

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// Cosines of the largest tilts that need no help: from the road, and in flight from the vertical.
static constexpr float SafeLean = 0.978f, SafeTilt = 0.84f;
static constexpr float CatchingSpin = 2.5f;  // radians a second, back onto the wheels
static constexpr float CatchingForce = 100;  // radians a second squared; frees two cars that are wedged together
static constexpr float MostLift = 0.5f;      // metres a second off the road, for a car that another one pushes

// A hit from the side tips a car easily, and nobody wants to lie on the roof for seconds. On a banked road the hit
// would even lift the car, and leave it hanging on the other one with its wheels in the air.
void CarBalance::CatchFromTipping() {
    if (_car.rigid().Kinematic) return;
    const bool isPushed = _car.Bumper.IsPushed(), flies = !isPushed && !_car.IsGrounded();
    if (isPushed) {
        const Vector3 velocity = _car.rigid().Velocity(), road = _car.RoadNormal();
        _car.rigid().SetVelocity(velocity - road * std::max(Dot(velocity, road) - MostLift, 0.0f));
    }
    const Vector3 level = flies ? Vector3::Up : _car.RoadNormal();
    const Vector3 up = _car.rigid().StepRotation() * Vector3::Up;
    if (Dot(up, level) > (flies ? SafeTilt : SafeLean)) return;
    Vector3 spin = _car.rigid().AngularVelocity();
    const Vector3 axis = Normalized(Cross(up, level));
    const float missing = CatchingSpin - Dot(spin, axis);
    if (missing <= 0) return;
    spin += axis * std::min(missing, CatchingForce * Time::Delta());
    _car.rigid().SetAngularVelocity(spin);
}

// A car that still slides, at 5 km/h or more, may yet get up by itself.
void CarBalance::ResetWhenRolledOver() {
    if (_car.speed() >= 5 || _car.rigid().Kinematic || !Drv_Settings::Instance().autoReset) return;
    const Vector3 angles = _car.rigid().StepRotation().EulerAngles();  // 0 to 360 degrees
    const bool liesOnSideOrRoof = angles.Z > 60 && angles.Z < 300;
    if (!liesOnSideOrRoof) return;
    constexpr float Patience = 3;  // seconds on its side or roof, added up since the last reset
    _resetTime += Time::Delta();
    if (_resetTime <= Patience) return;
    _resetTime = 0;
    _car.Stunts.ForbidAir();  // the drop back onto the road earns nothing
    _car.rigid().Teleport(_car.rigid().StepPosition() + Vector3{0, 3, 0}, Quaternion::Euler(0, angles.Y, 0));
}

bool CarBalance::IsUpSideDown() const { return (_car.rigid().StepRotation() * Vector3::Up).Y < -0.2f; }

}  // namespace vexa
