#include "race/drivers/Drv_AICarController.h"

#include "core/values/Gval.h"
#include "core/values/OrvelDebug.h"
#include "engine/base/Random.h"
#include "engine/scene/ObjectChanges.h"
#include "vehicle/assembly/CarValueControl.h"

namespace vexa {

static RegisterComponent<Drv_AICarController> registered("Drv_AICarController");

static constexpr float CarLength = 4.5f;  // metres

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

static constexpr float PullingOffTo = 20;  // km/h; a slower car has still to pull off
static constexpr float UnderWay = 60;      // seconds that a driver is taken to have driven when his car already moves

void Drv_AICarController::InitializeNavigation(Track& onTrack, Drv_AIWaypointsContainer* route, NavAgent& agent) {
    track = &onTrack;
    waypointsContainer = route;
    NavigatorOrigin = Owner().Find("NavigatorPosition");
    if (!NavigatorOrigin) NavigatorOrigin = &Object::Create("NavigatorPosition", &Owner());
    loopWaypoints = onTrack.GetTrackData().Laps != 1;
    navigator = &agent;
    navigatorObject = &agent.Owner();
    agent.Speed = NavigatorSpeed;
    _self = Owner().Get<CarBaseData>();
    const auto ways = WaysOf(onTrack);
    _ways.assign(ways.begin(), ways.end());
    _ownWay = route;
    _looksNow = Owner().Layer() % 2 == 0;  // so that half of the cars look in each step, see OnFixedStep
    _others.clear();
    for (CarBaseData* car : World::Instance().FindAll<CarBaseData>())
        if (&car->Owner() != &Owner()) _others.emplace_back(car);
    _nerve = DriverNerve(Random::Shared().Next(), onTrack.GetTrackData().Laps == 1,
                         carController->speed() > PullingOffTo ? UnderWay : 0);
    UpdateNavigatorTransform();
}

static float ModelsTopSpeed(const Object& car) {
    const auto* control = car.Get<CarValueControl>();
    return control && control->Values ? CarValuesPartsHandling::GetUntunedTopSpeed(*control->Values) : 0;
}

float Drv_AICarController::Tuning() const {
    const float model = ModelsTopSpeed(Owner());
    return model > 0 ? carController->Engine.maxspeed / model : 1;
}

static constexpr float FastestPace = 1.15f;  // of TopSpeed(): what the engine must be able to do

void Drv_AICarController::MeetRival(CarBaseData* rival, const CarBaseData* player, float pace) {
    Rival = rival;
    CarEngine& engine = carController->Engine;
    if (!player || !player->drv() || engine.maxspeed <= 0) return;
    const float own = ModelsTopSpeed(Owner()), players = ModelsTopSpeed(player->Owner());
    // Between the two models, so that the draw of the cars decides less.
    _topSpeed = pace * (own > 0 && players > 0 ? (own + players) / 2 : engine.maxspeed);
    // An engine that is too weak for the driver's fastest pace gets its whole curve stretched to higher speeds.
    const float stretch = FastestPace * _topSpeed / engine.maxspeed;
    if (stretch <= 1) return;
    for (Curve::Key& key : engine.engineTorqueCurve.Keys) key.Time *= stretch;
    engine.maxspeed *= stretch;
}

void Drv_AICarController::OnFixedStep() {
    Navigation();
    if (!Enabled()) return;  // there is nothing to drive to
    // Half of the cars look ahead in each step, in turn: that is often enough.
    _looksNow = !_looksNow;
    if (_looksNow && navigator && navigator->HasPath()) rayInput = AIStrategy->CalculateRayInput(*this);
    ChoosePace();
    FeedDrv();
    BoostInAttack();
    UpdateNavigatorTransform();
}

void Drv_AICarController::UpdateNavigatorTransform() {
    if (!NavigatorOrigin || !navigatorObject) return;
    NavigatorOrigin->SetLocalPosition({0, 0, AIStrategy->NavigatorZOffset});
    // A counted move would make physics look through the whole track before the next car's first ray.
    const UncountedMoves uncounted;
    navigatorObject->SetPlace(NavigatorOrigin->Position(), NavigatorOrigin->Rotation());
}

const char* Drv_AICarController::MissingTarget() const {
    if (_AIType == AIType::ChasePlayer) return targetChase ? nullptr : "Target Chase Couldn't Found!";
    if (!waypointsContainer) return "Waypoints Container Couldn't Found!";
    if (waypointsContainer->waypoints.empty()) return "Waypoints Container Doesn't Have Any Waypoints!";
    return nullptr;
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

static constexpr float LanesApart = 10;  // metres between two lanes of one road, at most

bool Drv_AICarController::IsBeside(float side) const {
    return std::ranges::any_of(_others, [&](const Ref<CarBaseData>& car) {
        if (!car) return false;
        const Vector3 away = car->Owner().Position() - Owner().Position();
        const float aside = Dot(away, Owner().Right()) * side;
        return std::abs(Dot(away, Owner().Forward())) < 2 * CarLength && aside > 0 && aside < LanesApart;
    });
}

static constexpr int PointsToChoose = 3;  // route points after a fork, up to which a driver may still choose his way
static constexpr float MissedBy = 12;     // metres by which another way must be nearer for a car to change to it

void Drv_AICarController::ChooseWay() {
    if (_ways.empty()) return;
    // Metres by which the driver's own way lies to the right of the main road. Measured at the route point that he
    // heads for, or `points` before it.
    const auto asideBefore = [this](int points) {
        const int count = static_cast<int>(_ownWay->waypoints.size());
        const auto at = static_cast<std::size_t>((currentWaypoint - points + count) % count);
        return Dot(_ownWay->waypoints[at]->Position() - _ways.front()->waypoints[at]->Position(), Owner().Right());
    };
    const bool mayChoose = std::abs(asideBefore(PointsToChoose)) < LanesApart;
    if (mayChoose) {
        const float aside = asideBefore(0);
        const bool isBlocked = std::abs(aside) > LanesApart && IsBeside(std::copysign(1.0f, aside));
        waypointsContainer = isBlocked ? _ways.front() : _ownWay;
    }
    const auto toNext = [this](const Drv_AIWaypointsContainer& way) {
        return Distance(way.waypoints[static_cast<std::size_t>(currentWaypoint)]->Position(), Owner().Position());
    };
    for (Drv_AIWaypointsContainer* way : _ways)
        if (toNext(*way) + MissedBy < toNext(*waypointsContainer)) waypointsContainer = way;
}

static constexpr float SidewaysDeadZone = 0.5f;         // metres a second to the side for which nobody steers
static constexpr float MostNavigationSteering = 0.33f;  // of full lock, on the way to a route point

void Drv_AICarController::Navigation() {
    if (const char* missing = MissingTarget()) {
        LogWarning(missing);
        SetEnabled(false);
        return;
    }
    const Object& car = Owner();
    const bool chases = _AIType == AIType::ChasePlayer;
    if (!chases) ChooseWay();
    const Vector3 target = chases
                               ? targetChase->Position()
                               : waypointsContainer->waypoints[static_cast<std::size_t>(currentWaypoint)]->Position();

    const Vector3 wish = AskNavigator(target);
    // Nobody leaves the road to make room: the other car has to give way.
    float aside = PullOut() + MakeRoom();
    if (LeadsOffRoad(aside)) aside = 0;
    if (LeadsOffRoad(rayInput)) {
        rayInput = 0;
        ignoreWaypointNow = false;
    }
    const float sideways = Dot(wish, car.Right()) + aside;

    // After a spin the route lies behind the car: only full lock brings it round before it has driven far back.
    const bool facesAway = Dot(wish, car.Forward()) < 0;
    float steering = 0;
    if (facesAway)
        steering = std::copysign(1.0f, sideways);
    else if (std::abs(sideways) >= SidewaysDeadZone)
        steering = std::clamp(sideways * NavigatorInputFactor, -1.0f, 1.0f) * MostNavigationSteering;
    steerInput = std::clamp(rayInput + (ignoreWaypointNow ? 0 : steering), -1.0f, 1.0f);
    const bool barelyMoves = carController->speed() < 10;
    // Steering along the route costs gas; steering clear of others gives it back.
    gasInput = barelyMoves ? 1 : std::min(1 - (std::abs(steering) / 10 - std::abs(rayInput) / 10), 1.0f);
    if (chases) return;

    const Vector3 away = target - car.Position();
    if (std::hypot(away.X, away.Z) < static_cast<float>(nextWaypointPassRadius)) PassWaypoint();
    gasInput *= Lerp(1.0f, 1 - Gval::gasInputDecreaseOverTime, Progress());
}

static constexpr float SprintFrom = 0.8f;  // of the race: from there on nobody saves his car
static constexpr float Settles = 0.99f;    // of maximumSpeed: gas and drag balance there

void Drv_AICarController::ChoosePace() {
    if (carController->Engine.maxspeed <= 0 || !carController->canControl()) return;
    JudgeLead();
    const bool savesCar = _isContent && Progress() < SprintFrom;
    const float pace = _nerve.Update(*AIStrategy, savesCar, HasCarNear(), Time::Delta(), DuelPace());
    limitSpeed = true;
    maximumSpeed = TopSpeed() * pace / Settles;
}

float Drv_AICarController::Progress() const {
    if (!track || !waypointsContainer) return 0;
    const std::size_t whole =
        static_cast<std::size_t>(track->GetTrackData().Laps) * waypointsContainer->waypoints.size();
    return Clamp01(static_cast<float>(totalWaypointPassed) / static_cast<float>(std::max<std::size_t>(whole, 1)));
}

bool Drv_AICarController::LeadsAlone(const CarBaseData& car) const {
    if (car.CurrentPosition != 1) return false;
    return std::ranges::none_of(_others, [&car](const Ref<CarBaseData>& other) {
        return other && other != &car && other->Driven > car.Driven - CarLength;
    });
}

// Share of the race after which duels end, earlier than SprintFrom: a driver who is passed later couldn't answer.
static constexpr float NoDuelFrom = 0.74f;

float Drv_AICarController::DuelPace() {
    const CarBaseData* self = _self;
    // Races of one lap are for beginners: a player who gets away there has won.
    if (!self || !Rival || !Rival->drv() || _topSpeed <= 0 || track->GetTrackData().Laps == 1) return 0;
    return _duel.Update(*AIStrategy,
                        {.Lead = self->Driven - Rival->Driven,
                         .RivalSpeed = Rival->drv()->speed(),
                         .UsualSpeed = AIStrategy->PursuitPace * _topSpeed,
                         .IsAlone = LeadsAlone(*Rival),
                         .Sprints = Progress() > NoDuelFrom},
                        Time::Delta()) /
           _topSpeed;
}

static constexpr float BoostsEvery = 3, BoostLasts = 2;  // seconds
static constexpr float StraightOn = 0.3f;                // of full lock, at most, when somebody boosts

void Drv_AICarController::BoostInAttack() {
    _sinceBoost += Time::Delta();
    if (_sinceBoost > BoostsEvery && std::abs(steerInput) < StraightOn && _duel.TakeBoost(*AIStrategy)) _sinceBoost = 0;
    carController->ShowBoosting(_sinceBoost < BoostLasts);
}

static constexpr float ClearLead = 8;  // metres between two cars after a finished pass

// A driver is content from when he is clear of his rival until the rival is clear of him. So one of them passes, and
// they don't drive side by side for ever. Without a rival, only the leader is content.
void Drv_AICarController::JudgeLead() {
    if (!_self) return;
    if (!Rival) {
        _isContent = _self->CurrentPosition == 1;
        return;
    }
    const float lead = _self->Driven - Rival->Driven;
    if (std::abs(lead) > ClearLead) _isContent = lead > 0;
}

static constexpr float NearCar = 25;  // metres

bool Drv_AICarController::HasCarNear() const {
    return std::any_of(_others.begin(), _others.end(), [this](const Ref<CarBaseData>& car) {
        return car && Length(car->Owner().Position() - Owner().Position()) < NearCar;
    });
}

static constexpr float PassingDistance = 14;  // metres behind another car at which a driver pulls out
static constexpr float PassingGap = 2.2f;     // metres between the middles of two cars that can pass
static constexpr float PullingOut = 4;        // metres a second to the side, for passing

// Chooses a side for passing: `rayInput` can't, since a car right in front looks alike from both sides.
float Drv_AICarController::PullOut() {
    for (const Ref<CarBaseData>& car : _others) {
        if (!car) continue;
        const Vector3 away = car->Owner().Position() - Owner().Position();
        const float ahead = Dot(away, Owner().Forward()), aside = Dot(away, Owner().Right());
        if (ahead < CarLength || ahead > PassingDistance || std::abs(aside) > PassingGap) continue;
        if (_passingSide == 0) _passingSide = aside > 0 ? -1.0f : 1.0f;
        return _passingSide * PullingOut;
    }
    _passingSide = 0;
    return 0;
}

static constexpr float RoomBeside = 3;  // metres between the middles of two cars of which neither rubs
static constexpr float MakingRoom = 8;  // metres a second to the side, away from a car that is too near

// Steers away from cars beside this one: `rayInput` misses those that are half a length ahead or behind.
float Drv_AICarController::MakeRoom() const {
    float sideways = 0;
    for (const Ref<CarBaseData>& car : _others) {
        if (!car) continue;
        const Vector3 away = car->Owner().Position() - Owner().Position();
        const float aside = Dot(away, Owner().Right());
        if (std::abs(Dot(away, Owner().Forward())) < CarLength && std::abs(aside) < RoomBeside)
            sideways -= std::copysign(MakingRoom, aside);
    }
    return sideways;
}

bool Drv_AICarController::LeadsOffRoad(float side) const {
    constexpr float HalfCar = 1.5f;  // metres, with some room beside the wheels
    if (side == 0 || !navigator) return false;
    const Vector3 wheels = Owner().Right() * std::copysign(HalfCar, side);
    return !navigator->CanReach(Owner().Position() + wheels) && navigator->CanReach(Owner().Position() - wheels);
}

void Drv_AICarController::PassWaypoint() {
    ++totalWaypointPassed;
    const int count = static_cast<int>(waypointsContainer->waypoints.size());
    if (++currentWaypoint < count) return;
    currentWaypoint = loopWaypoints ? 0 : count - 1;
    if (loopWaypoints) ++lap;
}

void Drv_AICarController::FeedDrv() {
    // Full gas up to nine tenths of the wanted speed, then less and less.
    if (carController->canControl() && limitSpeed)
        gasInput *= Clamp01(Lerp(10.0f, 0.0f, carController->speed() / maximumSpeed));
    constexpr float NoBrake = 0;
    carController->Inputs().Add(gasInput, Drv_CarInputControls::BoostReleased, steerInput, NoBrake);
}

}  // namespace vexa
