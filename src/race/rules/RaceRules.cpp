#include "race/rules/RaceRules.h"

#include <algorithm>

#include "career/CompetitorData.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/OrvelDebug.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "race/drivers/RollOut.h"
#include "race/rules/SetUpRace.h"
#include "vehicle/drive/Drv_Chassis.h"

namespace vexa {

static RegisterComponent<RaceRules> registered("RaceRules");
static RegisterComponent<RaceTimer> timer("RaceTimer");

// How a killed car comes back.
static constexpr float RespawnSeconds = 1;                // after it was killed
static constexpr float RespawnHeight = 3;                 // metres above the road
static constexpr float RespawnSpeed = 14;                 // metres a second
static constexpr float SpotWidth = 3.5f, SpotLength = 6;  // metres of road that the car needs for itself

void RaceRules::Prepare(std::shared_ptr<RaceObject> race, RaceTimer& timer, RacePositionTrackerBase& tracker) {
    _activeRace = std::move(race);
    _timer = &timer;
    _tracker = &tracker;
    Track& track = *_activeRace->BaseData.TrackInstance;
    Checkpoints = track.Checkpoints();
    InitializeLapTimesTracking();
    InitializeRacePositionTracker();
    track.EventManager->AddListener(this, &RaceRules::PlayerPassCheckPoint);
    track.EventManager->AddListener(this, &RaceRules::PlayerEnteredKillzone);
    track.EventManager->AddListener(this, &RaceRules::OnCompetitorFinishedLapEvent);
}

void RaceRules::StartLapFrom(CarBaseData& car, int completedLaps) {
    CompetitorCheckpointStatus[&car] = {.LastCheckpoint = nullptr,
                                        .NextCheckpoint = Checkpoints.empty() ? nullptr : Checkpoints.front().Get(),
                                        .CurrentCheckpointIndex = 0,
                                        .CurrentLap = completedLaps};
}

void RaceRules::InitializeLapTimesTracking() {
    RaceObjectResults& results = _activeRace->Results;
    results.LapTimes = std::make_shared<std::vector<std::shared_ptr<PlayerLapTimes>>>();
    results.FinalPositions.clear();
    for (CarBaseData* car : CarsOf(*_activeRace)) InitiateLapTimeTracking(*car);
}

void RaceRules::InitiateLapTimeTracking(CarBaseData& car) {
    _activeRace->Results.LapTimes->push_back(std::make_shared<PlayerLapTimes>(&car, _activeRace->BaseData.LapCount));
    StartLapFrom(car, 0);
}

PositionData RaceRules::PositionOf(const CompetitorData& driver, CarBaseData& car) {
    PositionData entry;
    entry.Id = driver.UserID;
    entry.CarBaseData = &car;
    entry.CompetitorName = driver.Name;
    entry.VIP = driver.VIP;
    entry.Flag = MasterCatalog::SpriteCatalog().GetPlayerFlag(driver.CountryCode);
    entry.Avatar = MasterCatalog::SpriteCatalog().GetPlayerAvatar(driver.Avatar);
    return entry;
}

static CompetitorData DriverOf(const CarBaseData& car, bool isPlayer) {
    if (isPlayer && PlayerData::Self) return CompetitorData(*PlayerData::Self);
    return car.CompetitorData ? *car.CompetitorData : CompetitorData();
}

void RaceRules::InitializeRacePositionTracker() {
    const Vector3 first = Checkpoints.empty() ? Vector3{} : Checkpoints.front()->Owner().Position();
    int position = 0;
    for (CarBaseData* car : CarsOf(*_activeRace)) {
        car->CurrentPosition = ++position;
        const bool isPlayer = IsPlayerCar(*car);
        PositionData entry = PositionOf(DriverOf(*car, isPlayer), *car);
        entry.IsLocal = isPlayer;
        entry.NextWaypointPosition = first;
        _tracker->PositionData.push_back(entry);
    }
    Track& track = *_activeRace->BaseData.TrackInstance;
    if (auto* mainRoute = track.Owner().GetInChildren<Drv_AIWaypointsContainer>(InactiveToo))
        _tracker->WaypointPositions = mainRoute->waypointsPositions();
    // WaysOf returns all routes if the road forks, and otherwise none.
    for (const Drv_AIWaypointsContainer* route : WaysOf(track)) _tracker->Routes.push_back(route->waypointsPositions());
}

void RaceRules::StartRace() {
    PositionRefreshTimer = PositionRefreshTime;  // so that the next frame refreshes the positions
    _timer->SetEnabled(true);
    SetAllCarsEnabled(true);
    for (const Ref<OpponentCar>& car : _activeRace->BaseData.OpponentCars) car->OnStartRace();
}

void RaceRules::SetAllCarsEnabled(bool enable) {
    // At the start, opponents take control of their cars by themselves, in OnStartRace. Here they only lose control.
    if (!enable)
        for (const Ref<OpponentCar>& car : _activeRace->BaseData.OpponentCars)
            if (car && car->drv()) car->drv()->SetCanControl(false);
    PlayerCar* player = _activeRace->Player.PlayerCar;
    if (!player || !player->drv()) return;
    // At the start of the race, Announce tells new displays about the car. At the end, it stops the effects of a boost.
    player->drv()->Announce();
    player->drv()->SetCanControl(enable);
}

bool RaceRules::UpdatePositions() {
    const bool isTimeUp = _timer->TimeLimit > 0 && _timer->TimeLeft() <= 0;
    if (isTimeUp) PlayerFinishedRace(*_activeRace->Player.PlayerCar);

    PositionRefreshTimer += Time::Delta();
    // An online race goes on while this game pauses or stalls. After such a pause, the positions are refreshed at once.
    const float sinceRefresh = _timer->RaceTime - _refreshedAt;
    const bool wasPaused = sinceRefresh > RacePositionTrackerBase::LongestStep;
    const bool isDue = PositionRefreshTimer > PositionRefreshTime || wasPaused;
    if (!isDue) return false;
    PositionRefreshTimer = 0;
    RefreshPositions();
    return true;
}

void RaceRules::RefreshPositions() {
    const float now = _timer->RaceTime;
    const float passed = std::max(0.0f, now - _refreshedAt);
    _refreshedAt = now;
    // After a pause of the game, `passed` is as long as the pause, and SecondsUnseen rises to it at once. It goes down
    // only slowly, because other players' cars need a moment to reach their true places on this device.
    _tracker->SecondsUnseen = std::max(passed, _tracker->SecondsUnseen - passed);
    _tracker->RefreshTrackerDatas(CompetitorCheckpointStatus);
    // Notes how far each car has driven by now. From these notes, MeasureGaps works out the gaps at the finish.
    for (PositionData& entry : _tracker->PositionData) entry.Passed.Reach(entry.CarBaseData->Driven, now);
    _tracker->RefreshPositions();
}

void RaceRules::PlayerPassCheckPoint(const EventCompetitorPassCheckpoint& event) {
    CarBaseData* car = event.Player;
    if (!car || Checkpoints.empty()) return;
    if (!CompetitorCheckpointStatus.contains(car)) StartLapFrom(*car, 0);
    vexa::CompetitorCheckpointStatus& status = CompetitorCheckpointStatus[car];
    if (!status.NextCheckpoint) status.NextCheckpoint = Checkpoints.front();

    const bool isAlreadyCounted = event.LapCheckPoint.Get() == status.LastCheckpoint.Get();
    if (isAlreadyCounted) return;
    const bool isInOrder = event.LapCheckPoint.Get() == status.NextCheckpoint.Get();
    if (!isInOrder) {
        const bool isRacingHere = car->drv() && car->drv()->canControl() && !IsDrivenElsewhere(*car);
        if (isRacingHere) Kill(*car, KillReason::WRONG_CHECKPOINT);
        return;
    }
    status.LastCheckpoint = event.LapCheckPoint;
    event.LapCheckPoint->MarkVisited(*car);
    const auto next = static_cast<std::size_t>(++status.CurrentCheckpointIndex);
    if (next < Checkpoints.size()) status.NextCheckpoint = Checkpoints[next];  // else the finish line comes next
}

void RaceRules::OnCompetitorFinishedLapEvent(const EventCompetitorFinishedLap& event) {
    CarBaseData* car = event.Player;
    if (!car || IsDrivenElsewhere(*car)) return;
    const bool onlyRollsOn = car->drv() && !car->drv()->canControl();  // it has finished the race
    if (onlyRollsOn) return;
    CompetitorFinishedLap(*car);
    if (IsPlayerCar(*car)) car->FinishLap();  // some cars get a boost for it
}

void RaceRules::BeginNextLap(CarBaseData& car) { StartLapFrom(car, CompetitorCheckpointStatus[&car].CurrentLap + 1); }

void RaceRules::HandleNewLapTime(PlayerLapTimes& lapTimes) { lapTimes.AddLapTime(_timer->RaceTime); }

void RaceRules::CompetitorFinishedLap(CarBaseData& car) {
    const std::shared_ptr<PlayerLapTimes> lapTimes = _activeRace->Results.LapTimesOf(car);
    if (!lapTimes) return;  // the car isn't in this race
    HandleNewLapTime(*lapTimes);
    BeginNextLap(car);
    const bool isPlayer = IsPlayerCar(car);
    if (isPlayer)
        PlayerFinishedLap(car, *lapTimes);
    else
        OpponentFinishedLap(car, *lapTimes);
    if (!FinishRaceCheck(*lapTimes)) return;
    if (isPlayer)
        PlayerFinishedRace(car);
    else
        OpponentFinishedRace(car);
}

// Another device drives this car, and has told when the lap ended.
void RaceRules::TakeLap(CarBaseData& car, float raceTime) {
    const auto lapTimes = _activeRace->Results.LapTimesOf(car);  // never null: the car is in this race
    lapTimes->AddLapTime(raceTime);
    BeginNextLap(car);
    if (lapTimes->LapsFinished()) OpponentFinishedRace(car);
}

bool RaceRules::IsPlaced(const std::shared_ptr<PlayerLapTimes>& lapTimes) const {
    const auto& placed = _activeRace->Results.FinalPositions;
    return std::find(placed.begin(), placed.end(), lapTimes) != placed.end();
}

void RaceRules::Place(const std::shared_ptr<PlayerLapTimes>& lapTimes) {
    auto& placed = _activeRace->Results.FinalPositions;
    placed.push_back(lapTimes);
    lapTimes->Competitor()->CurrentPosition = static_cast<int>(placed.size());  // for the display
}

void RaceRules::OpponentFinishedRace(CarBaseData& car) {
    const auto lapTimes = _activeRace->Results.LapTimesOf(car);
    if (!IsPlaced(lapTimes)) Place(lapTimes);
    EventCompetitorFinishedRace finished;
    finished.Player = &car;
    _activeRace->BaseData.TrackInstance->EventManager->QueueEvent(finished);
    LetRollOut(car);
    _tracker->SetCarFinishedRace(car);
    if (IsPlayerLast()) _timer->TimeLimit = _timer->RaceTime + SecondsForTheLast;
}

// True when the race waits only for the player.
bool RaceRules::IsPlayerLast() const {
    const PlayerCar* player = _activeRace->Player.PlayerCar;
    const bool isOnline = _activeRace->BaseData.RaceType == RaceType::Multiplayer;  // there the room ends the race
    if (!EndsWithPlayer || !player || isOnline) return false;
    const RaceObjectResults& results = _activeRace->Results;
    const bool isOneMissing = results.FinalPositions.size() + 1 == results.LapTimes->size();
    return isOneMissing && !IsPlaced(results.LapTimesOf(*player));
}

void RaceRules::MeasureGaps(const CarBaseData& player) {
    const std::vector<PositionData>& places = _tracker->PositionData;
    const auto own = std::ranges::find_if(places, [&](const auto& entry) { return entry.CarBaseData == &player; });
    if (own == places.end()) return;
    for (const PositionData& entry : places)
        if (const auto lapTimes = _activeRace->Results.LapTimesOf(*entry.CarBaseData))
            lapTimes->BehindPlayer = entry.Passed.SecondsBehind(own->Passed);
}

void RaceRules::PlaceAll(CarBaseData& player) {
    const RaceObjectResults& results = _activeRace->Results;
    RefreshPositions();
    MeasureGaps(player);
    Place(results.LapTimesOf(player));
    if (_activeRace->BaseData.RaceType == RaceType::Multiplayer) return;  // online, the others are still racing
    // The final positions of cars that are still on the way follow from their present ones.
    std::vector<std::shared_ptr<PlayerLapTimes>> racing;
    for (const auto& other : *results.LapTimes)
        if (!IsPlaced(other)) racing.push_back(other);
    std::stable_sort(racing.begin(), racing.end(), [](const auto& a, const auto& b) {
        return a->Competitor()->CurrentPosition < b->Competitor()->CurrentPosition;
    });
    for (const auto& other : racing) Place(other);
}

void RaceRules::PlayerFinishedRace(CarBaseData& car) {
    if (!EndsWithPlayer) return OpponentFinishedRace(car);  // the race goes on, and he is placed like the others
    if (IsPlaced(_activeRace->Results.LapTimesOf(car))) return;
    PlaceAll(car);
    _tracker->SetCarFinishedRace(car);
    PlayerFinished(car);
}

bool RaceRules::QuickFinish() {
    PlayerCar* player = _activeRace->Player.PlayerCar;
    if (!player) return false;
    PlayerLapTimes& lapTimes = *_activeRace->Results.LapTimesOf(*player);
    while (!lapTimes.LapsFinished()) lapTimes.AddLapTime(_timer->RaceTime);
    PlayerFinishedRace(*player);
    return true;
}

void RaceRules::LetRollOut(CarBaseData& car) {
    if (!car.drv()) return;
    car.drv()->SetCanControl(false);
    if (!IsDrivenElsewhere(car)) RollOut::Begin(car, *_activeRace->BaseData.TrackInstance, CarsOf(*_activeRace));
}

void RaceRules::EndRace() {
    if (_activeRace->BaseData.RaceType != RaceType::Multiplayer) {
        SetAllCarsEnabled(false);
        for (CarBaseData* car : CarsOf(*_activeRace)) LetRollOut(*car);
    } else if (PlayerCar* player = _activeRace->Player.PlayerCar) {
        LetRollOut(*player);
    }
}

void RaceRules::PlayerEnteredKillzone(const EventKillzoneEntered& event) {
    if (event.Player && event.Player->drv() && !IsDrivenElsewhere(*event.Player))
        Kill(*event.Player, event.GetReason());
}

void RaceRules::Kill(CarBaseData& car, KillReason reason) {
    if (EnvironmentSettings::Active().DisableCarKilling) return;
    const bool isKilled = std::ranges::any_of(_killed, [&](const auto& other) { return other.Get() == &car; });
    if (isKilled) return;
    _killed.push_back(&car);
    OrvelDebug::Log("Kill " + car.Name() + ", reason " + std::to_string(static_cast<int>(reason)));
    CarKilled(car, reason);
    Start(KillRoutine(&car));
}

// Returns where a killed car can come back: at `place`, or beside `place` when another car stands there.
Vector3 RaceRules::FreeSpot(const Object& place, const CarBaseData& car) const {
    const auto cars = CarsOf(*_activeRace);
    const auto isTaken = [&](Vector3 spot) {
        return std::ranges::any_of(cars, [&](const CarBaseData* other) {
            const Vector3 away = other->Owner().Position() - spot;
            const bool isThere =
                std::abs(Dot(away, place.Right())) < SpotWidth && std::abs(Dot(away, place.Forward())) < SpotLength;
            return other != &car && isThere;
        });
    };
    for (const float aside : {0.0f, SpotWidth, -SpotWidth}) {
        const Vector3 spot = place.Position() + place.Right() * aside;
        if (!isTaken(spot)) return spot;
    }
    return place.Position();
}

Routine RaceRules::KillRoutine(Ref<CarBaseData> car) {
    Drv_CarControllerV3& controller = *car->drv();
    Drv_Chassis* chassis = controller.ChassisScript();
    const int layer = car->Owner().Layer();
    car->Owner().SetLayer(Physics::Layer("GhostCar"), WithChildren);  // nobody hits what he doesn't see
    if (chassis) chassis->SetPlayerCarVisible(false);
    controller.DisableCarManualEvent();  // disables nothing: it tells effects, like the explosion, that the car is out
    controller.rigid().SetVelocity({});
    controller.rigid().SetAngularVelocity({});
    controller.rigid().SetKinematic(true);

    co_await Seconds(RespawnSeconds);
    if (!car) co_return;
    const vexa::CompetitorCheckpointStatus& status = CompetitorCheckpointStatus[car];
    Track& track = *_activeRace->BaseData.TrackInstance;
    const Object& place = status.LastCheckpoint ? status.LastCheckpoint->Owner() : *track.StartPositions.front();
    controller.rigid().Teleport(FreeSpot(place, *car) + Vector3{0, RespawnHeight, 0}, place.Rotation());

    co_await FixedStep();  // until this step, the wheels still feel the ground of the old place
    if (!car) co_return;
    car->Owner().SetLayer(layer, WithChildren);
    if (chassis) chassis->SetPlayerCarVisible(true);
    controller.rigid().SetKinematic(false);
    controller.rigid().SetVelocity(place.Forward() * RespawnSpeed);  // one mistake shall not cost the whole race
    std::erase_if(_killed, [&](const Ref<CarBaseData>& other) { return !other || other.Get() == car.Get(); });
}

}  // namespace vexa
