#include "track/rules/KillCarWhenStuck.h"

#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

static constexpr float LookEvery = 0.2f;   // seconds
static constexpr float Jump = 20;          // metres between two looks; more means a new place or another piece of road
static constexpr float RealGain = 5;       // metres along the road after which a car counts as getting on
static constexpr float RealBackwards = 3;  // metres a second that count as driving the wrong way
static constexpr float Astray = 50;        // degrees between a car's course and the road
static constexpr float OtherLevel = 4;     // metres; at a crossing the nearest road may be the one above or below

static constexpr float Entry = 15;        // metres before a bend, where one begins to slide
static constexpr float WidestBend = 160;  // metres of radius

// How the road turns just ahead of a place: above 0 to the right, 0 straight on.
static float TurnAhead(const Spline& road, float fraction) {
    const float radius = road.FrameAt(fraction + Entry / road.Length()).Radius;
    return radius != 0 && std::abs(radius) < WidestBend ? 1 / radius : 0;
}

static bool GoesAstray(const Body& car, const SplinePoint& road) {
    if (std::abs(car.StepPosition().Y - road.Position.Y) > OtherLevel) return false;
    const Vector3 course = car.Velocity(), along = road.Ahead - road.Position;
    return Angle({course.X, 0, course.Z}, {along.X, 0, along.Z}) > Astray;
}

void KillCarWhenStuck::OnStart() {
    carController = Owner().Get<Drv_CarControllerV3>();
    _track = World::Instance().FindFirst<Track>();
}

void KillCarWhenStuck::OnFrame() {
    if (!carController || !carController->canControl()) {
        _at = -1;  // the next look begins anew
        return;
    }
    KillIfItStands();
    _sinceLook += Time::Delta();
    if (_sinceLook >= LookEvery) FollowRoad();
}

// Measured by distance, not by speed: a car that is wedged in trembles.
void KillCarWhenStuck::KillIfItStands() {
    const float slowest = MinimumSpeed / 3.6f;  // metres a second
    killTimer += Time::Delta();
    if (Distance(Owner().Position(), _from) > slowest * TimeToKillInSeconds) {
        _from = Owner().Position();
        killTimer = 0;
    }
    // A car that has just got free is on its way, however near it still is.
    if (killTimer <= TimeToKillInSeconds || carController->speed() > MinimumSpeed) return;
    killTimer = 0;
    KillCar();
}

void KillCarWhenStuck::FollowRoad() {
    const float passed = std::exchange(_sinceLook, 0.0f);
    const Spline* road = _track ? _track->CenterLine() : nullptr;
    if (!road || road->Length() <= 0) return;
    constexpr int Refinements = 1;  // a rough search will do
    const SplinePoint nearest = road->Nearest(Owner().Position(), Refinements);
    if (GoesAstray(carController->rigid(), nearest))
        carController->Stunts.ForbidDrift();  // only a slide along the road is a drift
    carController->Stunts.RoadTurn = TurnAhead(*road, nearest.Fraction);
    const float before = std::exchange(_at, nearest.Fraction * road->Length());
    const float way = std::remainder(_at - before, road->Length());
    if (before < 0 || std::abs(way) > Jump) {
        _gain = _withoutGain = _backwards = 0;
        return;
    }
    _gain += way;
    _withoutGain += passed;
    if (_gain > RealGain) _gain = _withoutGain = 0;
    // A bump while a car drives the wrong way doesn't begin the count anew.
    _backwards = way < -RealBackwards * passed ? _backwards + passed : std::max(_backwards - passed, 0.0f);
    const float speedAlongRoad = way / passed * 3.6f;  // km/h; a car that has just got free is fast again
    const bool isCircling = _withoutGain >= CirclingSeconds && speedAlongRoad < MinimumSpeed;
    const bool isWrongWay = _backwards >= WrongWaySeconds;
    if (!isWrongWay && !isCircling) return;
    KillCar(isWrongWay ? KillReason::WRONG_CHECKPOINT : KillReason::STUCK);
    _gain = _withoutGain = _backwards = 0;
}

void KillCarWhenStuck::KillCar(KillReason reason) {
    CarBaseData* car = carController ? carController->Owner().Get<CarBaseData>() : nullptr;
    if (car && _track && _track->EventManager) _track->EventManager->QueueEvent(EventKillzoneEntered(*car, reason));
}

static RegisterComponent<KillCarWhenStuck> registered("KillCarWhenStuck");

}  // namespace vexa
