#include "vehicle/drive/parts/CarStunts.h"

#include <cmath>
#include <utility>

#include "engine/graphics/FollowCamera.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static constexpr float HardLanding = 0.6f;    // seconds in the air
static constexpr float LeastFlight = 0.3f;    // seconds; a bump in the road is no jump
static constexpr float LeastHold = 0.5f;      // seconds on the ground after a hit, until a flight is a jump again
static constexpr float LeastDriftSpeed = 60;  // km/h; spinning on the spot or along a wall is no drift
static constexpr float NoDriftAfterWall = 2;  // seconds; sliding into a wall or off it is a mistake
static constexpr float NoDriftAfterSpin = 2;  // seconds; a circle also follows the road for a moment
static constexpr float LeastSlide = 6;        // degrees between nose and course
// Degrees that the course turns in one slide: less is weaving on a straight road, more is going in circles.
// `LeastWithRoad` is enough where the road turns the same way.
static constexpr float LeastBend = 30, LeastWithRoad = 8, LongestBend = 220;
static constexpr float Forgetting = 45;  // degrees of a slide's turn that are forgotten in a second

void CarStunts::CheckInAirTime(int wheelsInAir) {
    if (_car.rigid().Kinematic) ForbidAir();  // it is being put back on the road
    if (_airForbidden > 0) {
        if (wheelsInAir < 4) _airForbidden -= Time::Delta();
        return;
    }
    if (wheelsInAir == 4 && !_car.Balance.IsUpSideDown()) {
        airTime += Time::Delta();
        InAirPoints += Time::Delta() * AirPointsIncreaseSpeed;
        _airStopTimer = 0;
        if (!AirNow && airTime > LeastFlight) {
            AirNow = true;
            _car.OnDrvCarStartAir();
        }
    } else if (!AirNow) {
        airTime = InAirPoints = 0;
    } else if (_airStopTimer > airStopStresshold) {
        StopAir();
    } else {
        _airStopTimer += Time::Delta();
    }
}

void CarStunts::ForbidAir() {
    if (AirNow) {
        InAirPoints = 0;
        StopAir();
    }
    airTime = InAirPoints = 0;
    _airForbidden = LeastHold;
}

void CarStunts::StopAir() {
    _car.OnDrvCarLanding(InAirPoints, airTime);
    if (_car.IsLocal && airTime > HardLanding) FollowCamera::ShakeMain(FollowCamera::LightShake);
    InAirPoints = _airStopTimer = airTime = 0;
    AirNow = false;
}

void CarStunts::FollowSlide(int skidding) {
    const Vector3 course = _car.rigid().Velocity(), local = _car.LocalVelocity();
    const float turned = SignedAngle({_course.X, 0, _course.Z}, {course.X, 0, course.Z}, Vector3::Up);
    _course = course;
    // From the course to the nose: above 0 when the nose points to the right of the course.
    const float slide = std::atan2(-local.X, std::abs(local.Z)) * RadiansToDegrees;
    _slide = std::abs(slide);
    const bool slides = skidding >= static_cast<int>(_car.allWheelColliders.size()) / 2 && std::abs(local.X) > 1 &&
                        std::abs(slide) > LeastSlide && _car.speed() > LeastDriftSpeed;
    // A slide ends when the driver catches it, or throws the tail to the other side. Then `_bend` keeps up to `least`
    // degrees, which the next turn to the other side must first make up for: so a car that only weaves doesn't drift.
    // Without a slide, they are forgotten bit by bit.
    const bool isCaught = std::abs(slide) <= LeastSlide / 2;
    const bool isTailThrown = slide * _bend < 0;
    const float least = slide * RoadTurn > 0 ? LeastWithRoad : LeastBend;
    if (isCaught || isTailThrown) _bend = std::clamp(_bend, -least, least);
    _bend = isCaught ? MoveTowards(_bend, 0, Forgetting * Time::Delta()) : _bend + turned;
    const float bend = std::copysign(_bend, _bend * slide);  // above 0 while the course turns to where the nose points
    _drifts = slides && bend > least && bend < LongestBend;
}

void CarStunts::CountDriftPoints(int skidding) {
    FollowSlide(skidding);
    _driftForbidden = MoveTowards(_driftForbidden, 0, Time::Delta());
    if (_driftForbidden > 0 || _car.rigid().Kinematic || _car.Bumper.Wall(NoDriftAfterWall) != Vector3::Zero) {
        _drifts = false;
        _bend = DriftPoints = _driftStartTimer = _driftStopTimer = 0;
        if (std::exchange(DriftingNow, false)) _car.OnDrvStopDrift(0);
        return;
    }
    if (_drifts) {
        if (!DriftingNow && !AirNow && _driftStartTimer > driftStartStresshold) {
            _car.OnDrvStartDrift();
            DriftingNow = true;
            _driftStartTimer = 0;
        }
        DriftPoints += Time::Delta() * DriftPointsIncreaseSpeed;
        _driftStartTimer += Time::Delta();  // short slides add up
        _driftStopTimer = 0;
    } else if (DriftingNow) {
        // Sliding may pause between two bends; a car that a wall has stopped drifts no more.
        if (_driftStopTimer > driftStopStresshold || _car.speed() < LeastDriftSpeed) {
            _car.OnDrvStopDrift(DriftPoints);
            DriftPoints = _driftStopTimer = 0;
            DriftingNow = false;
        } else {
            _driftStopTimer += Time::Delta();
        }
    }
}

float CarStunts::DriftDepth() const { return std::min(_slide * _slide / 400, 2.0f); }  // 1 at 20 degrees

void CarStunts::ForbidDrift() { _driftForbidden = NoDriftAfterSpin; }

void CarStunts::CheckDriftEffects(int skidding) {
    if (!VFXDriftLeft || !VFXDriftRight) return;
    const bool slides = skidding > 0 && std::abs(_car.LocalVelocity().X) > 1;
    _slidFor = slides ? _slidFor + Time::Delta() : 0;
    const bool smokes = _slidFor > WheelEffects::SkidBeforeSmoke;
    if (smokes && !_car.allWheelColliders.empty())
        for (const auto& smoke : {VFXDriftLeft, VFXDriftRight})
            smoke->Settings.Tints = _car.allWheelColliders.back()->Effects.SmokeTints;
    if (VFXDriftRight->IsEmitting == smokes) return;
    VFXDriftLeft->IsEmitting = VFXDriftRight->IsEmitting = smokes;
}

}  // namespace vexa
