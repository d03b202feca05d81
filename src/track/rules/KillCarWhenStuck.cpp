#include "track/rules/KillCarWhenStuck.h"

#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// To kill a car means here to have it put back on the road.

static constexpr float LookEvery = 0.2f;   // seconds between two looks at where the car is on the road
static constexpr float Jump = 20;          // metres between two looks; more means a new place or another piece of road
static constexpr float RealGain = 5;       // metres along the road after which a car counts as getting on
static constexpr float RealBackwards = 3;  // metres a second that count as driving the wrong way
static constexpr float Astray = 50;        // degrees between a car's course and the road
static constexpr float OtherLevel = 4;     // metres; at a crossing the nearest road may be the one above or below
static constexpr float Entry = 15;         // metres before a bend, where one begins to slide
static constexpr float WidestBend = 160;   // metres of radius; a wider one counts as straight on

void KillCarWhenStuck::OnStart() {
    carController = Owner().Get<Drv_CarControllerV3>();
    _track = World::Instance().FindFirst<Track>();
}

void KillCarWhenStuck::OnFrame() {
    if (!carController || !carController->canControl()) {
        _place.reset();  // the next look begins anew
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
    const float seconds = std::exchange(_sinceLook, 0.0f);
    const Spline* road = _track ? _track->CenterLine() : nullptr;
    if (!road || road->Length() <= 0) return;
    constexpr int Refinements = 1;  // a rough search will do
    const SplinePoint nearest = road->Nearest(Owner().Position(), Refinements);
    TellCarOfRoad(*road, nearest);

    const std::optional<float> before = _place;
    _place = nearest.Fraction * road->Length();
    // Metres along the road, below 0 for the wrong way. The lap's end is also its start.
    const float way = before ? std::remainder(*_place - *before, road->Length()) : 0;
    if (before && std::abs(way) <= Jump)
        KillIfItGetsNowhere(way, seconds);
    else
        _gain = _withoutGain = _backwards = 0;
}

// A slide counts as a drift only while the car goes along the road, and sooner where the road turns the same way.
void KillCarWhenStuck::TellCarOfRoad(const Spline& road, const SplinePoint& nearest) {
    const Body& body = carController->rigid();
    const bool isOnOtherLevel = std::abs(body.StepPosition().Y - nearest.Position.Y) > OtherLevel;
    const Vector3 course = body.Velocity(), along = nearest.Ahead - nearest.Position;
    const bool goesAstray = Angle({course.X, 0, course.Z}, {along.X, 0, along.Z}) > Astray;
    if (goesAstray && !isOnOtherLevel) carController->Stunts.ForbidDrift();

    const float radius = road.FrameAt(nearest.Fraction + Entry / road.Length()).Radius;  // above 0 to the right
    const bool isBend = radius != 0 && std::abs(radius) < WidestBend;
    carController->Stunts.RoadTurn = isBend ? 1 / radius : 0;
}

// `way` is how far the car has come along the road in the last `seconds`.
void KillCarWhenStuck::KillIfItGetsNowhere(float way, float seconds) {
    _gain += way;
    _withoutGain += seconds;
    if (_gain > RealGain) _gain = _withoutGain = 0;
    const float speed = way / seconds * 3.6f;  // km/h along the road
    // A car that has just got free is fast again.
    const bool isCircling = _withoutGain >= CirclingSeconds && speed < MinimumSpeed;

    // The count goes down again bit by bit: a bump on the wrong way doesn't end it.
    const bool goesBackwards = way < -RealBackwards * seconds;
    _backwards = goesBackwards ? _backwards + seconds : std::max(_backwards - seconds, 0.0f);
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
