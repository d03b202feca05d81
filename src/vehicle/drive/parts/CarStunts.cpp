#include "vehicle/drive/parts/CarStunts.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/FollowCamera.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// A jump is a flight with all wheels in the air. A drift is a slide through a bend: the nose points to where the road
// turns, and the course, the direction in which the car moves, follows it. Both earn points, and the rules below leave
// out what only looks like them.

static constexpr float HardLanding = 0.6f;     // seconds in the air
static constexpr float LeastFlight = 0.3f;     // seconds; a bump in the road is no jump
static constexpr float NoJumpAfterHit = 0.5f;  // seconds on the ground; a wall may have thrown the car up
static constexpr float LeastDriftSpeed = 60;   // km/h; spinning on the spot or along a wall is no drift
static constexpr float NoDriftAfterWall = 2;   // seconds; sliding into a wall or off it is a mistake
static constexpr float LeastSlide = 6;         // degrees between nose and course
static constexpr float NoDriftAfterSpin = 2;   // seconds after the car has left the road's direction
// Degrees that the course turns in one slide. Less is weaving on a straight road, more is going in circles.
static constexpr float LeastBend = 30, LongestBend = 220;
static constexpr float LeastWithRoad = 8;  // in place of LeastBend, where the road turns the same way
static constexpr float Forgetting = 45;    // degrees of a slide's turn that are forgotten in a second

void CarStunts::CheckInAirTime(int wheelsInAir) {
    const bool isPutBack = _car.rigid().Kinematic;
    if (isPutBack) ForbidAir();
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
    InAirPoints = 0;
    if (AirNow) StopAir();  // without points
    airTime = 0;
    _airForbidden = NoJumpAfterHit;
}

void CarStunts::StopAir() {
    _car.OnDrvCarLanding(InAirPoints, airTime);
    if (_car.IsLocal && airTime > HardLanding) FollowCamera::ShakeMain(FollowCamera::LightShake);
    InAirPoints = _airStopTimer = airTime = 0;
    AirNow = false;
}

// Turns to the right are above 0 here, those to the left below.
void CarStunts::FollowSlide(int skiddingWheels) {
    const Vector3 course = _car.rigid().Velocity(), local = _car.LocalVelocity();
    const float turned = SignedAngle({_course.X, 0, _course.Z}, {course.X, 0, course.Z}, Vector3::Up);
    _course = course;
    const float slide = std::atan2(-local.X, std::abs(local.Z)) * RadiansToDegrees;  // from the course to the nose
    _slide = std::abs(slide);
    const bool turnsWithRoad = slide * RoadTurn > 0;
    const float neededBend = turnsWithRoad ? LeastWithRoad : LeastBend;

    // A slide ends when the driver catches the car, or when its tail swings to the other side.
    const bool isCaught = _slide <= LeastSlide / 2, hasTailSwung = slide * _slideTurn < 0;
    const bool hasSlideEnded = isCaught || hasTailSwung;
    // At most `neededBend` of a slide's turn stays in `_slideTurn`. A slide to the other side must first turn this
    // back, so that a car that only weaves doesn't drift.
    if (hasSlideEnded) _slideTurn = std::clamp(_slideTurn, -neededBend, neededBend);
    if (isCaught)  // after a while without a slide, the turn is 0 again
        _slideTurn = MoveTowards(_slideTurn, 0, Forgetting * Time::Delta());
    else
        _slideTurn += turned;

    const int halfOfWheels = static_cast<int>(_car.allWheelColliders.size()) / 2;
    const bool skids = skiddingWheels >= halfOfWheels && std::abs(local.X) > 1;
    const bool slides = skids && _slide > LeastSlide && _car.speed() > LeastDriftSpeed;
    // Degrees that the course has turned to where the nose points.
    const float followed = slide > 0 ? _slideTurn : -_slideTurn;
    _drifts = slides && followed > neededBend && followed < LongestBend;
}

void CarStunts::CountDriftPoints(int skiddingWheels) {
    FollowSlide(skiddingWheels);
    _driftForbidden = MoveTowards(_driftForbidden, 0, Time::Delta());
    const bool isPutBack = _car.rigid().Kinematic, hasMetWall = _car.Bumper.Wall(NoDriftAfterWall) != Vector3::Zero;
    if (_driftForbidden > 0 || isPutBack || hasMetWall) {
        BreakOffDrift();
    } else if (_drifts) {
        if (!DriftingNow && !AirNow && _driftStartTimer > driftStartStresshold) {
            _car.OnDrvStartDrift();
            DriftingNow = true;
            _driftStartTimer = 0;
        }
        // Slides that are too short for a drift add up, in points and in time. The time also goes on during a drift, so
        // that the next slide is a drift at once.
        DriftPoints += Time::Delta() * DriftPointsIncreaseSpeed;
        _driftStartTimer += Time::Delta();
        _driftStopTimer = 0;
    } else if (DriftingNow) {
        // Sliding may pause between two bends. But a car that is slow now has ended its drift.
        if (_driftStopTimer > driftStopStresshold || _car.speed() < LeastDriftSpeed) {
            _car.OnDrvStopDrift(DriftPoints);
            DriftPoints = _driftStopTimer = 0;
            DriftingNow = false;
        } else {
            _driftStopTimer += Time::Delta();
        }
    }
}

void CarStunts::BreakOffDrift() {
    constexpr float NoPoints = 0;
    _drifts = false;
    _slideTurn = DriftPoints = _driftStartTimer = _driftStopTimer = 0;
    if (!DriftingNow) return;
    DriftingNow = false;
    _car.OnDrvStopDrift(NoPoints);
}

float CarStunts::DriftDepth() const {
    constexpr float Usual = 20;  // degrees: a slide of this depth counts as 1
    return std::min(_slide * _slide / (Usual * Usual), 2.0f);
}

void CarStunts::ForbidDrift() { _driftForbidden = NoDriftAfterSpin; }

void CarStunts::CheckDriftEffects(int skiddingWheels) {
    if (!VFXDriftLeft || !VFXDriftRight) return;
    const bool slides = skiddingWheels > 0 && std::abs(_car.LocalVelocity().X) > 1;
    _slidFor = slides ? _slidFor + Time::Delta() : 0;
    const bool smokes = _slidFor > WheelEffects::SkidBeforeSmoke;
    if (smokes && !_car.allWheelColliders.empty())
        for (const auto& smoke : {VFXDriftLeft, VFXDriftRight})
            smoke->Settings.Tints = _car.allWheelColliders.back()->Effects.SmokeTints;
    if (VFXDriftRight->IsEmitting == smokes) return;
    VFXDriftLeft->IsEmitting = VFXDriftRight->IsEmitting = smokes;
}

}  // namespace vexa
