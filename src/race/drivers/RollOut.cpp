#include "race/drivers/RollOut.h"

#include <algorithm>
#include <cmath>

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// After the finish a car steers on along the road, slows down and keeps off the others.

static constexpr float Slowing = 4.5f;     // metres a second, each second
static constexpr float WidestLane = 3.5f;  // metres off the middle
static constexpr float CarWidth = 2.6f;    // metres
static constexpr float Gap = 9;            // metres between the middles of two cars in a row
static constexpr float LookOut = 40;       // metres ahead in which other cars count
static constexpr float FullLockAt = 20;    // a car that is this many degrees off its aim steers as far as it can

static void SetAiDriverEnabled(Drv_CarControllerV3& drive, bool isEnabled) {
    const bool isDrivenByAi = drive.AIController();
    if (isDrivenByAi && drive.AiCarController) drive.AiCarController->SetEnabled(isEnabled);
}

void RollOut::Begin(CarBaseData& car, const Track& track, const std::vector<CarBaseData*>& others) {
    if (!car.drv() || !track.CenterLine() || car.drv()->RollsOut) return;
    auto& roll = car.Owner().GetOrAdd<RollOut>();
    roll._car = &car;
    roll._track = &track;
    roll._others.clear();
    for (CarBaseData* other : others)
        if (other != &car) roll._others.emplace_back(other);
    const Vector3 place = car.drv()->rigid().StepPosition();
    const SplineFrame road = track.CenterLine()->FrameAt(track.CenterLine()->Nearest(place).Fraction);
    roll._speed = Length(car.drv()->rigid().Velocity());
    roll._aside = std::clamp(Dot(place - road.Position, road.Right), -WidestLane, WidestLane);
    car.drv()->RollsOut = true;
    SetAiDriverEnabled(*car.drv(), false);
    roll.SetEnabled(true);
}

void RollOut::End() {
    SetAiDriverEnabled(*_car->drv(), true);
    SetEnabled(false);
}

float RollOut::AllowedSpeed() const {
    float allowed = _speed;
    const Body& body = _car->drv()->rigid();
    const Vector3 forward = body.StepRotation() * Vector3::Forward, right = body.StepRotation() * Vector3::Right;
    for (const Ref<CarBaseData>& other : _others) {
        if (!other || !other->drv()) continue;
        const Body& otherBody = other->drv()->rigid();
        const Vector3 away = otherBody.StepPosition() - body.StepPosition();
        const float ahead = Dot(away, forward);
        if (ahead < 0 || ahead > LookOut || std::abs(Dot(away, right)) > CarWidth) continue;
        // At a distance of `Gap`, the car may go as fast as the car ahead. For each metre more it may go 0.6 m/s
        // faster, and for each metre less it must go 0.6 m/s slower.
        allowed = std::min(allowed, std::max(0.0f, Dot(otherBody.Velocity(), forward) + (ahead - Gap) * 0.6f));
    }
    return allowed;
}

void RollOut::OnFixedStep() {
    if (!_car || !_track) return SetEnabled(false);
    Drv_CarControllerV3& drive = *_car->drv();
    if (!drive.RollsOut) return End();  // somebody has control again
    _speed = std::max(0.0f, _speed - Slowing * Time::Delta());
    const Spline& road = *_track->CenterLine();
    const Vector3 place = drive.rigid().StepPosition();
    const float ahead = 10 + drive.speed() * 0.13f;  // metres; the speed is in km/h
    constexpr int Refinements = 1;                   // a rough place on the road is enough to steer by
    const float here = road.Nearest(place, Refinements).Fraction;
    const SplineFrame aim = road.FrameAt(std::fmod(here + ahead / road.Length(), 1.0f));
    const Vector3 way = aim.Position + aim.Right * _aside - place;
    const Vector3 forward = drive.rigid().StepRotation() * Vector3::Forward;
    const float off = SignedAngle({forward.X, 0, forward.Z}, {way.X, 0, way.Z}, Vector3::Up);
    const float speed = Length(drive.rigid().Velocity());
    const float steer = speed < 1 ? 0 : std::clamp(off / FullLockAt, -1.0f, 1.0f);  // nobody turns on the spot
    const float allowed = AllowedSpeed();
    const float brake = allowed < 0.5f ? 1 : Clamp01((speed - allowed) * 0.4f);
    constexpr float NoGas = 0;
    drive.Inputs().Add(NoGas, Drv_CarInputControls::BoostReleased, steer, brake);
}

}  // namespace vexa
