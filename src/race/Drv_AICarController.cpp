/*
 * Steers a car along waypoints or after another object. In each fixed step a navigation agent's
 * wished direction becomes steering and gas, the strategy's ray input is mixed in, a slow wave
 * lowers the top speed, and the result goes to the car controller. The agent is then put back at
 * the car, so that it plans from where the car really is. AIStrategy has to be set before
 * InitializeNavigation, which already places the agent by the strategy's offset.
 */
#include "race/Drv_AICarController.h"

#include "core/Gval.h"
#include "engine/Random.h"

namespace vexa {

static RegisterComponent<Drv_AICarController> driver("Drv_AICarController");
static RegisterComponent<Drv_AIWaypointsContainer> route("Drv_AIWaypointsContainer");

static constexpr float SidewaysDeadZone = 0.5f;
static constexpr float MostNavigationSteering = 0.33f;
static constexpr float LeastGas = 0.75f;
static constexpr float BestMoment = 1.58f;  // of the speed at which the engine gives nothing more: no limit at all
static constexpr float GoldenShare = 0.618034f;
static constexpr float FullGasUpTo = 0.9f;  // of maximumSpeed

std::vector<Vector3> Drv_AIWaypointsContainer::waypointsPositions() const {
    std::vector<Vector3> positions;
    for (const Ref<Object>& waypoint : waypoints) positions.push_back(waypoint->Position());
    return positions;
}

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
    track = &onTrack;
    waypointsContainer = route;
    NavigatorOrigin = Owner().Find("NavigatorPosition");
    if (!NavigatorOrigin) NavigatorOrigin = &Object::Create("NavigatorPosition", &Owner());
    // A route of one lap ends at its last waypoint; with another number of laps PassWaypoint goes
    // back to the first.
    loopWaypoints = onTrack.GetTrackData().Laps != 1;
    navigator = &agent;
    navigatorObject = &agent.Owner();
    agent.Speed = NavigatorSpeed;
    // Drivers on neighbouring layers are far apart in their moods, so that one gains while another loses.
    _mood = static_cast<float>(Owner().Layer()) * GoldenShare + Random::Shared().Range(0.0f, 0.2f);
    UpdateNavigatorTransform();
}

void Drv_AICarController::OnFixedStep() {
    // Runs before the check of Enabled, because a missing target disables the driver in there, and
    // then nothing more may be fed to the car.
    Navigation();
    if (!Enabled()) return;
    // Counts from the next step on, as Navigation has already used the old value. Without a path
    // the last value stays.
    if (navigator && navigator->HasPath()) rayInput = AIStrategy->CalculateRayInput(*this);
    Waver();
    // Needs the gas from Navigation and the limit from Waver, so it comes after both.
    FeedDrv();
    UpdateNavigatorTransform();
}

void Drv_AICarController::UpdateNavigatorTransform() {
    if (!NavigatorOrigin || !navigatorObject) return;
    NavigatorOrigin->SetLocalPosition({0, 0, AIStrategy->NavigatorZOffset});
    navigatorObject->SetPlace(NavigatorOrigin->Position(), NavigatorOrigin->Rotation());
}

bool Drv_AICarController::HasTarget() {
    const char* missing = nullptr;
    // A chaser needs no waypoints, and a driver on a route needs no one to chase.
    if (_AIType == AIType::ChasePlayer)
        missing = targetChase ? nullptr : "Target Chase Couldn't Found!";
    else if (!waypointsContainer)
        missing = "Waypoints Container Couldn't Found!";
    else if (waypointsContainer->waypoints.empty())
        missing = "Waypoints Container Doesn't Have Any Waypoints!";
    if (!missing) return true;
    LogWarning(missing);
    SetEnabled(false);
    return false;
}

Vector3 Drv_AICarController::WayTo(Vector3 target) {
    if (!navigator) return {};
    // Compares with the step before, so that the message comes once when the agent leaves the
    // mesh, not in every step.
    const bool wasOnNavMesh = std::exchange(_isOnNavMesh, navigator->IsOnNavMesh());
    if (wasOnNavMesh && !_isOnNavMesh) Log("Not on nav mesh");
    // Read before the new destination is set, so it still belongs to the target of the step
    // before. Without an agent the wish is zero and gives no steering.
    const Vector3 wish = navigator->DesiredVelocity();
    navigator->Destination = target;
    return wish;
}

void Drv_AICarController::Navigation() {
    if (!HasTarget()) return;
    const Object& car = Owner();
    const bool chases = _AIType == AIType::ChasePlayer;
    const Vector3 target = chases
                               ? targetChase->Position()
                               : waypointsContainer->waypoints[static_cast<std::size_t>(currentWaypoint)]->Position();

    const Vector3 wish = WayTo(target);
    const float sideways = Dot(wish, car.Right());

    // After a spin the route lies behind the car: only full lock brings it round before it has driven far back.
    const bool facesAway = Dot(wish, car.Forward()) < 0;
    // Sideways wishes below 0.5 give no steering, which keeps the car from twitching on a
    // straight. Beyond that the route turns the wheel by 0.33 at most, which leaves the rest of
    // the range to the ray input.
    const float steering = facesAway ? std::copysign(1.0f, sideways)
                           : std::abs(sideways) < SidewaysDeadZone
                               ? 0
                               : std::clamp(sideways * NavigatorInputFactor, -1.0f, 1.0f) * MostNavigationSteering;
    // While waypoints are ignored, the rays alone steer. Otherwise 0.33 from the route and 0.9
    // from the rays make 1.23, cut to 1.
    steerInput = std::clamp(rayInput + (ignoreWaypointNow ? 0 : steering), -1.0f, 1.0f);
    // Below a speed of 10 the car gets full gas, so that it comes away even at full lock. Above
    // it, steering by the route costs a little and ray input gives it back: 0.33 and 0 make 0.967,
    // 0.33 and 0.5 make 1.017, cut to 1.
    gasInput = carController->speed() < 10
                   ? 1
                   : std::clamp(1 - (std::abs(steering) / 10 - std::abs(rayInput) / 10), LeastGas, 1.0f);
    // What follows needs waypoints, and a chaser may have none.
    if (chases) return;

    const Vector3 away = target - car.Position();
    // Height is left out, so a waypoint above or below the road still counts as reached.
    if (std::hypot(away.X, away.Z) < static_cast<float>(nextWaypointPassRadius)) PassWaypoint();
    const auto whole =
        static_cast<float>(static_cast<std::size_t>(track->GetTrackData().Laps) * waypointsContainer->waypoints.size());
    // The gas fades with the share of the race that is done. With 3 laps of 20 waypoints, 30
    // passed are one half: a decrease of 0.1 then leaves 0.95 of the gas.
    gasInput *= Lerp(1.0f, 1 - Gval::gasInputDecreaseOverTime, static_cast<float>(totalWaypointPassed) / whole);
}

void Drv_AICarController::Waver() {
    // Without keys there is no last one to take the speed from.
    if (AIStrategy->Wavering <= 0 || carController->engineTorqueCurve.Keys.empty()) return;
    _mood += Time::Delta() / AIStrategy->WaverSeconds;
    // Goes from 0 at a whole mood to the full Wavering at a half one, and back, once in
    // WaverSeconds.
    const float weakness = AIStrategy->Wavering * (0.5f - 0.5f * std::cos(2 * Pi * _mood));
    limitSpeed = true;
    // The division makes up for FeedDrv, which takes gas away from 90% of maximumSpeed on. So full
    // gas reaches up to 1.58 times the curve's last speed when weakness is 0, and up to 1.106
    // times when it is 0.3.
    maximumSpeed = carController->engineTorqueCurve.Keys.back().Time * BestMoment * (1 - weakness) / FullGasUpTo;
}

void Drv_AICarController::PassWaypoint() {
    ++totalWaypointPassed;
    const int count = static_cast<int>(waypointsContainer->waypoints.size());
    // With 20 waypoints, index 19 is followed by 0 and a new lap, or stays 19 if the route doesn't
    // loop.
    if (++currentWaypoint < count) return;
    currentWaypoint = loopWaypoints ? 0 : count - 1;
    if (loopWaypoints) ++lap;
}

void Drv_AICarController::FeedDrv() {
    if (carController->canControl() && limitSpeed)
        gasInput *= Clamp01(Lerp(10.0f, 0.0f, carController->speed() / maximumSpeed));
    carController->Inputs().Add(gasInput, 1, steerInput, 0);
}

}  // namespace vexa
