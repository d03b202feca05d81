#include "track/rules/KillCarWhenStuck.h"

#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// To kill a car means here to have it put back on the road.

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
    constexpr float LookEvery = 0.2f;  // seconds between two looks at where the car is on the road
    _sinceLook += Time::Delta();
    if (_sinceLook >= LookEvery) FollowRoad();
}

// A stuck car may tremble. So it isn't enough to look at its speed: what counts is how far it has come.
void KillCarWhenStuck::KillIfItStands() {
    const float slowest = MinimumSpeed / 3.6f;  // metres a second
    killTimer += Time::Delta();
    const bool hasMoved = Distance(Owner().Position(), _from) > slowest * TimeToKillInSeconds;
    if (hasMoved) {
        _from = Owner().Position();
        killTimer = 0;
    }
    // A car that is moving now has got free, even if it is still near the place where it was stuck.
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
    // Metres since the last look, below 0 for the wrong way. A new lap makes no difference, thanks to std::remainder.
    const float way = before ? std::remainder(*_place - *before, road->Length()) : 0;
    constexpr float Farthest = 20;  // metres that a car can drive between two looks
    // A car that has come farther was put there, or another piece of road is nearest now.
    const bool hasDrivenThere = before && std::abs(way) <= Farthest;
    if (hasDrivenThere)
        KillIfItGetsNowhere(way, seconds);
    else
        _waySinceProgress = _sinceProgress = _backwards = 0;
}

// A slide of a car that doesn't follow the road is no drift. A slide to the side to which the road turns becomes a
// drift sooner.
void KillCarWhenStuck::TellCarOfRoad(const Spline& road, const SplinePoint& nearest) {
    constexpr float OtherLevel = 4;    // metres of height; at a crossing, a road above or below may be nearest
    constexpr float Astray = 50;       // degrees between the car's course and the road
    constexpr float Entry = 15;        // metres before a bend, where one begins to slide
    constexpr float WidestBend = 160;  // metres of radius; a wider one counts as straight on
    const Body& body = carController->rigid();
    const bool isOnOtherLevel = std::abs(body.StepPosition().Y - nearest.Position.Y) > OtherLevel;
    const Vector3 course = body.Velocity(), along = nearest.Ahead - nearest.Position;
    const bool goesAstray = Angle({course.X, 0, course.Z}, {along.X, 0, along.Z}) > Astray;
    if (goesAstray && !isOnOtherLevel) carController->Stunts.ForbidDrift();

    const float radius = road.FrameAt(nearest.Fraction + Entry / road.Length()).Radius;  // above 0 to the right
    const bool isBend = radius != 0 && std::abs(radius) < WidestBend;
    carController->Stunts.RoadTurn = isBend ? 1 / radius : 0;
}

void KillCarWhenStuck::KillIfItGetsNowhere(float way, float seconds) {
    constexpr float RealProgress = 5;   // metres along the road after which a car counts as making progress
    constexpr float RealBackwards = 3;  // metres a second that count as driving the wrong way
    _waySinceProgress += way;
    _sinceProgress += seconds;
    if (_waySinceProgress > RealProgress) _waySinceProgress = _sinceProgress = 0;
    const float speed = way / seconds * 3.6f;  // km/h along the road
    // A car that is fast along the road again has stopped circling, even if it hasn't come far yet.
    const bool isCircling = _sinceProgress >= CirclingSeconds && speed < MinimumSpeed;

    // `_backwards` falls only bit by bit: a car that bumps into something on the wrong way is still put back soon.
    const bool goesBackwards = way < -RealBackwards * seconds;
    _backwards = goesBackwards ? _backwards + seconds : std::max(_backwards - seconds, 0.0f);
    const bool isWrongWay = _backwards >= WrongWaySeconds;

    if (!isWrongWay && !isCircling) return;
    KillCar(isWrongWay ? KillReason::WRONG_CHECKPOINT : KillReason::STUCK);
    _waySinceProgress = _sinceProgress = _backwards = 0;
}

void KillCarWhenStuck::KillCar(KillReason reason) {
    CarBaseData* car = carController ? carController->Owner().Get<CarBaseData>() : nullptr;
    if (car && _track && _track->EventManager) _track->EventManager->QueueEvent(EventKillzoneEntered(*car, reason));
}

static RegisterComponent<KillCarWhenStuck> registered("KillCarWhenStuck");

}  // namespace vexa
