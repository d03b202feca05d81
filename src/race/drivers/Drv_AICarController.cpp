#include "race/drivers/Drv_AICarController.h"

#include "core/values/Gval.h"
#include "core/values/OrvelDebug.h"
#include "engine/base/Random.h"
#include "engine/scene/ObjectChanges.h"
#include "vehicle/assembly/CarValueControl.h"

namespace vexa {

// In each step the driver chooses where to steer, and how fast to drive:
// - He follows a route, from point to point. The way to the next point is found by an agent: an unseen walker in front
//   of the car, with a map of the road. The driver steers where the agent would walk.
// - His strategy looks ahead and to the sides. `rayInput` is the steering away from what it sees.
// - His rival is the one car that he fights with for his place. His speed depends on this duel, and on his nerve: after
//   a while of fighting he is tired, and drives more slowly.

static RegisterComponent<Drv_AICarController> registered("Drv_AICarController");

void Drv_AICarController::OnCreated() {
    carController = Owner().Get<Drv_CarControllerV3>();
    if (!carController) return;
    carController->AiCarController = this;
    SetEnabled(carController->AIController());
}

NavAgent& Drv_AICarController::InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route) {
    NavAgent& agent = Object::Create("Navigator").Add<NavAgent>();
    InitializeNavigation(onTrack, route, agent);
    return agent;
}

void Drv_AICarController::InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route, NavAgent& agent) {
    const bool hasOneLap = onTrack.GetTrackData().Laps == 1;
    track = &onTrack;
    waypointsContainer = route;
    loopWaypoints = !hasOneLap;
    const auto ways = WaysOf(onTrack);
    _ways.assign(ways.begin(), ways.end());
    _ownWay = route;

    navigator = &agent;
    navigatorObject = &agent.Owner();
    agent.Speed = NavigatorSpeed;
    NavigatorOrigin = Owner().Find("NavigatorPosition");
    if (!NavigatorOrigin) NavigatorOrigin = &Object::Create("NavigatorPosition", &Owner());

    _self = Owner().Get<CarBaseData>();
    _others.clear();
    for (CarBaseData* car : World::Instance().FindAll<CarBaseData>())
        if (&car->Owner() != &Owner()) _others.emplace_back(car);

    // Half of the opponents look ahead in the first step, the other half in the second, and so on.
    const bool isInFirstHalf = Owner().Layer() % 2 != 0;  // opponents get one collision layer after the other
    _looksNow = isInFirstHalf;

    // DriverNerve slows each driver in the first seconds of a race, but not one who takes over a moving car from a
    // person.
    constexpr float MovesFrom = 20;       // km/h
    constexpr float LongSinceStart = 60;  // seconds
    const bool takesOver = carController->speed() > MovesFrom;
    const float sinceStart = takesOver ? LongSinceStart : 0;
    const bool startsGently = hasOneLap;  // races of one lap are for beginners
    _nerve = DriverNerve(Random::Shared().Next(), startsGently, sinceStart);
    UpdateNavigatorTransform();
}

// In km/h, without parts and upgrades.
static float TopSpeedOfModel(const Object& car) {
    const auto* control = car.Get<CarValueControl>();
    return control && control->Values ? CarValuesPartsHandling::GetUntunedTopSpeed(*control->Values) : 0;
}

float Drv_AICarController::Tuning() const {
    const float model = TopSpeedOfModel(Owner());
    return model > 0 ? carController->Engine.maxspeed / model : 1;
}

void Drv_AICarController::MeetRival(CarBaseData* rival, const CarBaseData* player, float paceFactor) {
    Rival = rival;
    CarEngine& engine = carController->Engine;
    if (!player || !player->drv() || engine.maxspeed <= 0) return;
    const float ownSpeed = TopSpeedOfModel(Owner()), playersSpeed = TopSpeedOfModel(player->Owner());
    const bool areKnown = ownSpeed > 0 && playersSpeed > 0;
    // Halfway between the driver's car and the player's, so that a slow or a fast car doesn't decide the race alone.
    _topSpeed = paceFactor * (areKnown ? (ownSpeed + playersSpeed) / 2 : engine.maxspeed);
    // If the engine is too weak for the driver's fastest pace, its torque curve is stretched to higher speeds.
    const float stretch = DriverNerve::MostPace * _topSpeed / engine.maxspeed;
    if (stretch <= 1) return;
    for (Curve::Key& key : engine.engineTorqueCurve.Keys) key.Time *= stretch;
    engine.maxspeed *= stretch;
}

void Drv_AICarController::OnFixedStep() {
    Navigation();
    if (!Enabled()) return;  // Navigation has found nothing to drive to, and has switched this driver off
    // Each driver looks ahead in every second step: that is often enough.
    if (_looksNow && navigator && navigator->HasPath()) rayInput = AIStrategy->CalculateRayInput(*this);
    _looksNow = !_looksNow;
    ChooseSpeed();
    FeedDrv();
    BoostInAttack();
    UpdateNavigatorTransform();
}

void Drv_AICarController::Navigation() {
    if (const char* missing = MissingTarget()) {
        LogWarning(missing);
        SetEnabled(false);
        return;
    }
    const bool chases = _AIType == AIType::ChasePlayer;
    if (!chases) ChooseWay();
    const Vector3 target = chases
                               ? targetChase->Position()
                               : waypointsContainer->waypoints[static_cast<std::size_t>(currentWaypoint)]->Position();
    const Vector3 wish = AskNavigator(target);

    // When keeping clear of another car would lead off the road, the driver stays on his route instead. Then the other
    // car has to give way.
    if (LeadsOffRoad(rayInput)) {
        rayInput = 0;
        ignoreWaypointNow = false;
    }
    const float steering = SteerAlong(wish);
    const float alongRoute = ignoreWaypointNow ? 0 : steering;  // keeping clear of a car can matter more than the route
    steerInput = std::clamp(rayInput + alongRoute, -1.0f, 1.0f);

    // Steering along the route costs up to a tenth of the gas. Steering clear of other cars gives some of it back, so
    // that the driver doesn't fall behind.
    const float cost = std::abs(steering) / 10, givenBack = std::abs(rayInput) / 10;
    const bool barelyMoves = carController->speed() < 10;
    gasInput = barelyMoves ? 1 : std::min(1 - (cost - givenBack), 1.0f);
    if (chases) return;  // what follows is about the route

    const Vector3 away = target - Owner().Position();
    if (std::hypot(away.X, away.Z) < static_cast<float>(nextWaypointPassRadius)) PassWaypoint();
    // The farther the race has gone, the less gas the driver gives.
    gasInput *= Lerp(1.0f, 1 - Gval::gasInputDecreaseOverTime, Progress());
}

const char* Drv_AICarController::MissingTarget() const {
    if (_AIType == AIType::ChasePlayer) return targetChase ? nullptr : "Target Chase Couldn't Found!";
    if (!waypointsContainer) return "Waypoints Container Couldn't Found!";
    if (waypointsContainer->waypoints.empty()) return "Waypoints Container Doesn't Have Any Waypoints!";
    return nullptr;
}

static constexpr float LanesApart = 10;   // metres between two lanes of one road, at most
static constexpr int PointsToChoose = 3;  // route points after a fork within which a driver may still choose his way
static constexpr float NearerBy = 12;     // metres by which another way must be nearer for a car to change to it

// Where the road forks, each way has a route of its own. Points with the same index lie side by side. The driver takes
// his own way. But when another car is between him and that way, he takes the main road, which is the first of _ways.
void Drv_AICarController::ChooseWay() {
    if (_ways.empty()) return;
    const int count = static_cast<int>(_ownWay->waypoints.size());
    // When the two ways were already apart a few points ago, the fork is behind the driver: he can't choose any more.
    const int fewPointsAgo = (currentWaypoint - PointsToChoose + count) % count;
    const bool isFarPastFork = std::abs(OwnWayAside(fewPointsAgo)) >= LanesApart;
    if (!isFarPastFork) {
        const float aside = OwnWayAside(currentWaypoint);
        const bool roadForks = std::abs(aside) > LanesApart;
        const bool isBlocked = roadForks && HasCarBeside(std::copysign(1.0f, aside));
        waypointsContainer = isBlocked ? _ways.front() : _ownWay;
    }
    // A driver who was pushed onto another road goes on along that one.
    const auto toNext = [this](const Drv_AIWaypointsContainer& way) {
        return Distance(way.waypoints[static_cast<std::size_t>(currentWaypoint)]->Position(), Owner().Position());
    };
    for (Drv_AIWaypointsContainer* way : _ways)
        if (toNext(*way) + NearerBy < toNext(*waypointsContainer)) waypointsContainer = way;
}

float Drv_AICarController::OwnWayAside(int point) const {
    const auto at = static_cast<std::size_t>(point);
    return Dot(_ownWay->waypoints[at]->Position() - _ways.front()->waypoints[at]->Position(), Owner().Right());
}

Drv_AICarController::Offset Drv_AICarController::OffsetTo(const CarBaseData& car) const {
    const Vector3 away = car.Owner().Position() - Owner().Position();
    return {Dot(away, Owner().Forward()), Dot(away, Owner().Right())};
}

static constexpr float CarLength = 4.5f;  // metres

bool Drv_AICarController::HasCarBeside(float side) const {
    return std::ranges::any_of(_others, [&](const Ref<CarBaseData>& car) {
        if (!car) return false;
        const Offset offset = OffsetTo(*car);
        const float toThatSide = offset.Aside * side;
        return std::abs(offset.Ahead) < 2 * CarLength && toThatSide > 0 && toThatSide < LanesApart;
    });
}

Vector3 Drv_AICarController::AskNavigator(Vector3 target) {
    if (!navigator) return {};
    // Logged once: the map ends with the tarmac, and cars leave it briefly to pass or to make room on the kerb.
    if (!_hasLeftNavMesh && !navigator->IsOnNavMesh()) {
        _hasLeftNavMesh = true;
        OrvelDebug::Log("Not on nav mesh");
    }
    const Vector3 wish = navigator->DesiredVelocity();  // to the target of the last step, which is near enough
    navigator->Destination = target;
    return wish;
}

static constexpr float SidewaysDeadZone = 0.5f;         // metres a second to the side; a driver doesn't steer for less
static constexpr float MostNavigationSteering = 0.33f;  // of full lock, on the way to a route point

float Drv_AICarController::SteerAlong(Vector3 wish) {
    float pastOthers = PullOut() + MakeRoom();
    if (LeadsOffRoad(pastOthers)) pastOthers = 0;
    const float sideways = Dot(wish, Owner().Right()) + pastOthers;
    // After a spin the car faces away from its route. At full lock it turns round before it has driven far the wrong
    // way.
    const bool facesAway = Dot(wish, Owner().Forward()) < 0;
    if (facesAway) return std::copysign(1.0f, sideways);
    if (std::abs(sideways) < SidewaysDeadZone) return 0;
    return std::clamp(sideways * NavigatorInputFactor, -1.0f, 1.0f) * MostNavigationSteering;
}

static constexpr float PassingDistance = 14;  // metres behind another car at which a driver pulls out
static constexpr float PassingGap = 2.2f;     // metres between the middles of two cars that can pass
static constexpr float PullingOut = 4;        // metres a second to the side, for passing

// The strategy can't choose on which side to pass a car that is right in front, since both sides look equally free.
float Drv_AICarController::PullOut() {
    for (const Ref<CarBaseData>& car : _others) {
        if (!car) continue;
        const auto [ahead, aside] = OffsetTo(*car);
        const bool isInTheWay = ahead >= CarLength && ahead <= PassingDistance && std::abs(aside) <= PassingGap;
        if (!isInTheWay) continue;
        if (_passingSide == 0) _passingSide = aside > 0 ? -1.0f : 1.0f;
        return _passingSide * PullingOut;
    }
    _passingSide = 0;
    return 0;
}

static constexpr float RoomBeside = 3;  // metres between the middles of two cars that don't touch
static constexpr float MakingRoom = 8;  // metres a second to the side, away from a car that is too near

// The strategy looks straight to the side, and so misses cars that are half a length ahead or behind.
float Drv_AICarController::MakeRoom() const {
    float sideways = 0;
    for (const Ref<CarBaseData>& car : _others) {
        if (!car) continue;
        const auto [ahead, aside] = OffsetTo(*car);
        const bool isTooNear = std::abs(ahead) < CarLength && std::abs(aside) < RoomBeside;
        if (isTooNear) sideways -= std::copysign(MakingRoom, aside);
    }
    return sideways;
}

bool Drv_AICarController::LeadsOffRoad(float side) const {
    constexpr float HalfCar = 1.5f;  // metres, with some room beside the wheels
    if (side == 0 || !navigator) return false;
    const Vector3 toWheels = Owner().Right() * std::copysign(HalfCar, side);
    const bool endsThere = !navigator->CanReach(Owner().Position() + toWheels);
    // A car that has left the road with both sides may steer as it likes.
    return endsThere && navigator->CanReach(Owner().Position() - toWheels);
}

void Drv_AICarController::PassWaypoint() {
    ++totalWaypointPassed;
    const int count = static_cast<int>(waypointsContainer->waypoints.size());
    if (++currentWaypoint < count) return;
    currentWaypoint = loopWaypoints ? 0 : count - 1;
    if (loopWaypoints) ++lap;
}

static constexpr float SprintFrom = 0.8f;  // of the race: from there on nobody saves his car
// Close to maximumSpeed, FeedDrv gives hardly any gas. So a car settles at this share of maximumSpeed.
static constexpr float SettledShare = 0.99f;

void Drv_AICarController::ChooseSpeed() {
    if (carController->Engine.maxspeed <= 0 || !carController->canControl()) return;
    JudgeLead();
    const bool savesCar = _isContent && Progress() < SprintFrom;
    const float shareOfTopSpeed = _nerve.Update(*AIStrategy, savesCar, HasCarNear(), Time::Delta(), DuelPace());
    const float wantedSpeed = TopSpeed() * shareOfTopSpeed;
    limitSpeed = true;
    maximumSpeed = wantedSpeed / SettledShare;
}

static constexpr float ClearLead = 8;  // metres between two cars after a finished pass

// A driver is content when he is clearly ahead of his rival: then he saves his car. He stays content while the rival
// catches up and drives beside him. So the rival gets past.
void Drv_AICarController::JudgeLead() {
    if (!_self) return;
    if (!Rival) {
        _isContent = _self->CurrentPosition == 1;
        return;
    }
    const float lead = _self->Driven - Rival->Driven;
    if (std::abs(lead) > ClearLead) _isContent = lead > 0;
}

float Drv_AICarController::Progress() const {
    if (!track || !waypointsContainer) return 0;
    const std::size_t whole =
        static_cast<std::size_t>(track->GetTrackData().Laps) * waypointsContainer->waypoints.size();
    return Clamp01(static_cast<float>(totalWaypointPassed) / static_cast<float>(std::max<std::size_t>(whole, 1)));
}

static constexpr float NearCar = 25;  // metres

bool Drv_AICarController::HasCarNear() const {
    return std::any_of(_others.begin(), _others.end(), [this](const Ref<CarBaseData>& car) {
        return car && Length(car->Owner().Position() - Owner().Position()) < NearCar;
    });
}

// From this share of the race on, the game's drivers begin no more attacks on their rivals. It lies before SprintFrom,
// so that a rival who was passed, mostly the player, has time to win his place back.
static constexpr float DuelSprintFrom = 0.74f;

float Drv_AICarController::DuelPace() {
    const CarBaseData* self = _self;
    if (!self || !Rival || !Rival->drv() || _topSpeed <= 0) return 0;
    // Races of one lap are for beginners: no driver starts a duel there.
    const bool isForBeginners = track->GetTrackData().Laps == 1;
    if (isForBeginners) return 0;
    const Duel::Situation now{.Lead = self->Driven - Rival->Driven,
                              .RivalSpeed = Rival->drv()->speed(),
                              .UsualSpeed = AIStrategy->PursuitPace * _topSpeed,
                              .RivalLeadsAlone = LeadsAlone(*Rival),
                              .IsRaceNearlyOver = Progress() > DuelSprintFrom};
    return _duel.Update(*AIStrategy, now, Time::Delta()) / _topSpeed;
}

bool Drv_AICarController::LeadsAlone(const CarBaseData& car) const {
    if (car.CurrentPosition != 1) return false;
    return std::ranges::none_of(_others, [&car](const Ref<CarBaseData>& other) {
        return other && other != &car && other->Driven > car.Driven - CarLength;
    });
}

void Drv_AICarController::FeedDrv() {
    // Full gas up to nine tenths of maximumSpeed, then less and less.
    if (carController->canControl() && limitSpeed)
        gasInput *= Clamp01(Lerp(10.0f, 0.0f, carController->speed() / maximumSpeed));
    constexpr float NoBrake = 0;
    carController->Inputs().Add(gasInput, Drv_CarInputControls::BoostReleased, steerInput, NoBrake);
}

static constexpr float BoostsEvery = 3, BoostLasts = 2;  // seconds
static constexpr float StraightOn = 0.3f;                // of full lock, at most, when somebody boosts

// Only the flames and the sound of a boost. What makes an attacking driver faster is DuelPace.
void Drv_AICarController::BoostInAttack() {
    _sinceBoost += Time::Delta();
    const bool mayBoost = _sinceBoost > BoostsEvery && std::abs(steerInput) < StraightOn;
    const bool boostsNow = mayBoost && _duel.TakeBoost(*AIStrategy);
    if (boostsNow) _sinceBoost = 0;
    carController->ShowBoosting(_sinceBoost < BoostLasts);
}

void Drv_AICarController::UpdateNavigatorTransform() {
    if (!NavigatorOrigin || !navigatorObject) return;
    NavigatorOrigin->SetLocalPosition({0, 0, AIStrategy->NavigatorZOffset});
    // Physics needn't know where the agent is. If this move counted, physics would check the whole track for moved
    // objects before the next car looks ahead.
    const UncountedMoves uncounted;
    navigatorObject->SetPlace(NavigatorOrigin->Position(), NavigatorOrigin->Rotation());
}

}  // namespace vexa
