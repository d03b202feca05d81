#include "track/rules/KillCarWhenStuck.h"

#include "track/build/Killzone.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// To kill a car means here to have it put back on the road.

static constexpr float LookEvery = 0.2f;   // seconds between two looks at where the car is on the road
static constexpr float Jump = 20;          // metres: farther than a car can drive between two looks
static constexpr float RealProgress = 5;   // metres along the road after which a car counts as making progress
static constexpr float RealBackwards = 3;  // metres a second that count as driving the wrong way
static constexpr float Astray = 50;        // degrees between a car's course and the road
static constexpr float OtherLevel = 4;     // metres of height; at a crossing, a road above or below may be nearest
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

// A stuck car may tremble, so its speed alone doesn't show that it stands. How far it has come counts, too.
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
    // Metres along the road since the last look, below 0 for the wrong way. At the end of a lap, `_place` begins again
    // at 0: std::remainder makes up for that.
    const float way = before ? std::remainder(*_place - *before, road->Length()) : 0;
    // Counting begins anew at the first look, and when the car was put elsewhere or another piece of road is nearest.
    const bool hasDrivenThere = before && std::abs(way) <= Jump;
    if (hasDrivenThere)
        KillIfItGetsNowhere(way, seconds);
    else
        _waySinceProgress = _sinceProgress = _backwards = 0;
}

// The car decides which of its slides are drifts. For that it is told when it doesn't follow the road: then a slide is
// no drift. It is also told to which side the road turns: a slide to that side becomes a drift sooner.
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

void KillCarWhenStuck::KillIfItGetsNowhere(float way, float seconds) {
    _waySinceProgress += way;
    _sinceProgress += seconds;
    if (_waySinceProgress > RealProgress) _waySinceProgress = _sinceProgress = 0;
    const float speed = way / seconds * 3.6f;  // km/h along the road
    // A car that is fast along the road again has stopped circling, even if it hasn't come far yet.
    const bool isCircling = _sinceProgress >= CirclingSeconds && speed < MinimumSpeed;

    // When the car stops going backwards, `_backwards` falls bit by bit, instead of to 0 at once. So a car that bumps
    // into something on the wrong way is still put back soon.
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
