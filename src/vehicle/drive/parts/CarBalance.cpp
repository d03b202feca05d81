#include "vehicle/drive/parts/CarBalance.h"

#include <algorithm>

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

void CarBalance::CatchFromTipping() {
    if (_car.rigid().Kinematic) return;
    const bool isPushed = _car.Bumper.IsPushed();  // by another car
    if (isPushed) HoldDown();
    // How far the car may lean before it is turned back, as the cosine of an angle. On the road, this is the angle
    // between the car and the road; in flight, it is the angle between the car and level ground.
    constexpr float SafeOnRoad = 0.978f, SafeInFlight = 0.84f;
    const bool flies = !isPushed && !_car.IsGrounded();
    if (flies)
        TurnUpright(Vector3::Up, SafeInFlight);
    else
        TurnUpright(_car.RoadNormal(), SafeOnRoad);
}

// On a banked road, another car's push could lift this car. Then it would hang on the other car, with its wheels in the
// air.
void CarBalance::HoldDown() {
    constexpr float MostLift = 0.5f;  // metres a second, away from the road
    const Vector3 velocity = _car.rigid().Velocity(), road = _car.RoadNormal();
    const float tooFast = std::max(Dot(velocity, road) - MostLift, 0.0f);
    _car.rigid().SetVelocity(velocity - road * tooFast);
}

void CarBalance::TurnUpright(Vector3 upright, float safeCosine) {
    const Vector3 roofDirection = _car.rigid().StepRotation() * Vector3::Up;
    const bool isSafe = Dot(roofDirection, upright) > safeCosine;
    if (isSafe) return;
    constexpr float CatchingSpin = 2.5f;  // radians a second, back onto the wheels
    // Radians a second that the spin may gain in a second. So much is needed to free two cars that are wedged together.
    constexpr float CatchingForce = 100;
    Vector3 spin = _car.rigid().AngularVelocity();
    const Vector3 axis = Normalized(Cross(roofDirection, upright));
    const float missing = CatchingSpin - Dot(spin, axis);
    if (missing <= 0) return;
    spin += axis * std::min(missing, CatchingForce * Time::Delta());
    _car.rigid().SetAngularVelocity(spin);
}

void CarBalance::ResetWhenRolledOver() {
    constexpr float Sliding = 5;  // km/h: a car that still slides may get up by itself
    if (_car.speed() >= Sliding || _car.rigid().Kinematic || !Drv_Settings::Instance().autoReset) return;
    const Vector3 angles = _car.rigid().StepRotation().EulerAngles();  // 0 to 360 degrees
    const bool liesOnSideOrRoof = angles.Z > 60 && angles.Z < 300;
    if (!liesOnSideOrRoof) return;
    // Seconds on its side or roof before the car is put back. They are added up: when the car gets up by itself, the
    // count stays, and goes on the next time that it lies there.
    constexpr float Patience = 3;
    _lainFor += Time::Delta();
    if (_lainFor <= Patience) return;
    _lainFor = 0;
    _car.Stunts.ForbidAir();  // so that the drop back onto the road earns no points as a flight
    _car.rigid().Teleport(_car.rigid().StepPosition() + Vector3{0, 3, 0}, Quaternion::Euler(0, angles.Y, 0));
}

bool CarBalance::IsUpSideDown() const { return (_car.rigid().StepRotation() * Vector3::Up).Y < -0.2f; }

}  // namespace vexa
