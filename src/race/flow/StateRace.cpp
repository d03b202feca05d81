#include "race/flow/StateRace.h"

#include <algorithm>

#include "core/flow/StateManager.h"
#include "core/sound/SoundManager.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/OrvelDebug.h"
#include "engine/input/Input.h"
#include "engine/scene/Call.h"
#include "race/drivers/RollOut.h"
#include "race/flow/StatePaused.h"
#include "race/rules/SetUpRace.h"
#include "race/rules/SettleRace.h"
#include "vehicle/drive/Drv_Chassis.h"

namespace vexa {

static RegisterComponent<StateRace> registered("StateRace");
static RegisterCall<&StateRace::OnPauseButtonPressed> pauses("StateRace.OnPauseButtonPressed");
static RegisterCall<&StateRace::QuickFinish> finishes("StateRace.QuickFinish");

static constexpr float RespawnSeconds = 1;
static constexpr float RespawnHeight = 3;
static constexpr float RespawnSpeed = 14;  // metres a second
static constexpr float SpotWidth = 3.5f;

void StateRace::OnCreated() {
    SetUIVisible(false);
    if (RaceTimer) RaceTimer->SetEnabled(false);
}

void StateRace::InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRaceFinished,
                                RaceCallback onRaceCancelled, RaceCallback onRaceRestart) {
    _activeRace = std::move(race);
    _onRaceFinished = std::move(onRaceFinished);
    _onRaceCancelled = std::move(onRaceCancelled);
    _onRaceRestart = std::move(onRaceRestart);

    Track& track = *_activeRace->BaseData.TrackInstance;
    Checkpoints = track.Checkpoints();
    InitializeLapTimesTracking();
    InitializeRacePositionTracker(*_activeRace);

    track.EventManager->AddListener(this, &StateRace::PlayerPassCheckPoint);
    track.EventManager->AddListener(this, &StateRace::PlayerEnteredKillzone);
    track.EventManager->AddListener(this, &StateRace::OnCompetitorFinishedLapEvent);

    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (QuickFinishButton) QuickFinishButton->SetActive(settings.CheatsActive);
    if (settings.DisableInGameUI)
        for (const Ref<Object>& element : inspHidableUIElements) element->SetActive(false);

    const auto& opponents = _activeRace->BaseData.Opponents;
    const auto bots = std::count_if(opponents.begin(), opponents.end(), [](const auto& o) { return o->Bot; });
    stateRaceRuntimeData = {track.GetTrackData().TrackName, static_cast<int>(bots), 0};
    StateRaceRuntimeDataIsSet = true;
}

void StateRace::InitializeLapTimesTracking() {
    if (StopwatchContainer) StopwatchContainer->Initialize();
}

void StateRace::InitializeStatus(CarBaseData& car) {
    CompetitorCheckpointStatus[&car] = {nullptr, Checkpoints.empty() ? nullptr : Checkpoints.front().Get(), 0, 0};
}

void StateRace::OnStateActivated() {
    Owner().SetActive(true);
    SetViewRootVisible(true);
    StartRace();
}

void StateRace::StartRace() {
    SoundManager::TurnVolume(true);  // the last finish has lowered it
    RaceTimer->SetEnabled(true);
    SetAllCarsEnabled(true);
    for (const Ref<OpponentCar>& car : _activeRace->BaseData.OpponentCars) car->OnStartRace();
}

void StateRace::SetAllCarsEnabled(bool enable) {
    if (!enable)
        for (const Ref<OpponentCar>& car : _activeRace->BaseData.OpponentCars)
            if (car && car->drv()) car->drv()->SetCanControl(false);
    PlayerCar* player = _activeRace->Player.PlayerCar;
    if (!player || !player->drv()) return;
    player->drv()->OnEnabled();  // the display, which was hidden until now, takes the car
    player->drv()->SetCanControl(enable);
}

void StateRace::SetUIVisible(bool visible) {
    SetViewRootVisible(visible);
    if (ControlView) ControlView->SetActive(visible);
}

void StateRace::UpdateState() {
    if (StopwatchContainer) StopwatchContainer->UpdateRaceTime(RaceTimer->RaceTime - LapsUsedTime);
    if (EnvironmentSettings::Active().CheatsActive && Input::IsDown(Key::B)) QuickFinish();
}

void StateRace::UpdatePositionsInUI() {
    if (!PositionsContainer || !inspPositionTracker) return;
    for (const PositionData& entry : inspPositionTracker->PositionData)
        PositionsContainer->UpdatePosition(entry.CarBaseData->CurrentPosition, entry);
}

void StateRace::OnFrame() {
    if (StateRaceRuntimeDataIsSet) stateRaceRuntimeData.raceDuration += Time::Delta();
}

void StateRace::PlayerPassCheckPoint(const EventCompetitorPassCheckpoint& event) {
    CarBaseData* car = event.Player;
    if (!car || Checkpoints.empty()) return;
    if (!CompetitorCheckpointStatus.contains(car)) InitializeStatus(*car);
    vexa::CompetitorCheckpointStatus& status = CompetitorCheckpointStatus[car];
    if (!status.NextCheckpoint) status.NextCheckpoint = Checkpoints.front();

    if (event.LapCheckPoint.Get() == status.NextCheckpoint.Get()) {
        // The last one of a lap stays the next one until the line: it counts once all the same.
        if (status.LastCheckpoint.Get() == event.LapCheckPoint.Get()) return;
        status.LastCheckpoint = event.LapCheckPoint;
        event.LapCheckPoint->MarkVisited(*car);
        const auto next = static_cast<std::size_t>(++status.CurrentCheckpointIndex);
        if (next < Checkpoints.size()) status.NextCheckpoint = Checkpoints[next];
    } else if (event.LapCheckPoint.Get() != status.LastCheckpoint.Get() && car->drv() && car->drv()->canControl() &&
               !IsDrivenElsewhere(*car)) {
        Kill(*car, KillReason::WRONG_CHECKPOINT);
    }
}

void StateRace::OnCompetitorFinishedLapEvent(const EventCompetitorFinishedLap& event) {
    CarBaseData* car = event.Player;
    if (!car || (car->drv() && !car->drv()->canControl()) || IsDrivenElsewhere(*car)) return;
    CompetitorFinishedLap(*car);
    if (IsPlayerCar(*car)) car->FinishLap();
}

void StateRace::CompetitorFinishedLap(CarBaseData& car) {
    const std::shared_ptr<PlayerLapTimes> lapTimes = _activeRace->Results.LapTimesOf(car);
    if (!lapTimes) return;
    HandleNewLapTime(*lapTimes, car);
    vexa::CompetitorCheckpointStatus& status = CompetitorCheckpointStatus[&car];
    status = {nullptr, Checkpoints.front(), 0, status.CurrentLap};
    const bool isPlayer = IsPlayerCar(car);
    isPlayer ? PlayerFinishedLap(car, *lapTimes) : OpponentFinishedLap(car);
    if (FinishRaceCheck(*lapTimes)) isPlayer ? PlayerFinishedRace(car) : OpponentFinishedRace(car);
}

void StateRace::HandleNewLapTime(PlayerLapTimes& lapTimes, CarBaseData&) { lapTimes.AddLapTime(RaceTimer->RaceTime); }

void StateRace::PlayerFinishedLap(CarBaseData&, PlayerLapTimes& lapTimes) {
    const float previous = std::exchange(_playerBestLap, lapTimes.BestLap());
    if (StopwatchContainer) StopwatchContainer->UpdateLapTimes(lapTimes, _playerBestLap, previous);
    LapsUsedTime = lapTimes.TotalLapsDuration();
}

void StateRace::OpponentFinishedRace(CarBaseData& car) {
    EventCompetitorFinishedRace finished;
    finished.Player = &car;
    _activeRace->BaseData.TrackInstance->EventManager->QueueEvent(finished);
    LetRollOut(car);
    if (inspPositionTracker) inspPositionTracker->SetCarFinishedRace(car);
}

void StateRace::PlayerFinishedRace(CarBaseData& car) {
    if (State != StateActive) return;  // the player has left; the car rolls on until the curtain is closed
    if (inspPositionTracker) inspPositionTracker->SetCarFinishedRace(car);
    // Online the whole room must agree first.
    if (_activeRace->BaseData.RaceType != RaceType::Multiplayer) SettleRace(*_activeRace);
    SoundManager::TurnVolume(false);
    SoundManager::PlayUISound("GAME_race_end", 0.75f);
    SoundManager::PlayUISound("GAME_race_end_loop", 0.6f, true);
    Start(FinishRaceRoutine());
}

void StateRace::LetRollOut(CarBaseData& car) {
    if (!car.drv()) return;
    car.drv()->SetCanControl(false);
    if (!IsDrivenElsewhere(car)) RollOut::Begin(car, *_activeRace->BaseData.TrackInstance, CarsOf(*_activeRace));
}

Routine StateRace::FinishRaceRoutine() {
    if (ControlView) ControlView->SetActive(false);
    // Online the others still drive.
    if (_activeRace->BaseData.RaceType != RaceType::Multiplayer) {
        SetAllCarsEnabled(false);
        for (CarBaseData* car : CarsOf(*_activeRace)) LetRollOut(*car);
    } else if (PlayerCar* player = _activeRace->Player.PlayerCar) {
        LetRollOut(*player);
    }
    EndState();
    _onRaceFinished(_activeRace);
    co_await NextFrame();
}

void StateRace::EndForPlayer() {
    if (!StateManager || (State != StateActive && State != StateParented)) return;
    if (State == StateParented) StateManager->EndChildStates({this});
    Start(FinishRaceRoutine());
}

void StateRace::EndState() {
    SetViewRootVisible(false);
    StateBase::EndState();
}

void StateRace::QuickFinish() {
    PlayerCar* player = _activeRace->Player.PlayerCar;
    if (!player) {
        Start(FinishRaceRoutine());
        return;
    }
    PlayerLapTimes& lapTimes = *_activeRace->Results.LapTimesOf(*player);
    while (!lapTimes.LapsFinished()) lapTimes.AddLapTime(RaceTimer->RaceTime);
    if (inspPositionTracker) inspPositionTracker->RefreshPositions();
    PlayerFinishedRace(*player);
}

void StateRace::PlayerEnteredKillzone(const EventKillzoneEntered& event) {
    if (event.Player && event.Player->drv() && !IsDrivenElsewhere(*event.Player))
        Kill(*event.Player, event.GetReason());
}

void StateRace::Kill(CarBaseData& car, KillReason reason) {
    if (EnvironmentSettings::Active().DisableCarKilling) return;
    const auto isCar = [&](const Ref<CarBaseData>& other) { return other.Get() == &car; };
    if (std::any_of(_respawning.begin(), _respawning.end(), isCar)) return;
    _respawning.push_back(&car);
    OrvelDebug::Log("Kill " + car.Name() + ", reason " + std::to_string(static_cast<int>(reason)));
    CarKilled(car, reason);
    Start(KillRoutine(&car));
}

// Two cars that come back to one place stand beside each other, not in each other.
Vector3 StateRace::FreeSpot(const Object& place, const CarBaseData& car) const {
    for (const float aside : {0.0f, SpotWidth, -SpotWidth}) {
        const Vector3 spot = place.Position() + place.Right() * aside;
        const auto cars = CarsOf(*_activeRace);
        const bool isTaken = std::any_of(cars.begin(), cars.end(), [&](const CarBaseData* other) {
            const Vector3 away = other->Owner().Position() - spot;
            return other != &car && std::hypot(away.X, away.Z) < SpotWidth;
        });
        if (!isTaken) return spot;
    }
    return place.Position();
}

Routine StateRace::KillRoutine(Ref<CarBaseData> car) {
    Drv_CarControllerV3& controller = *car->drv();
    Drv_Chassis* chassis = controller.ChassisScript();
    if (chassis) chassis->SetPlayerCarVisible(false);
    controller.DisableCarManualEvent();
    controller.rigid().SetVelocity({});
    controller.rigid().SetAngularVelocity({});
    controller.rigid().SetKinematic(true);

    co_await Seconds(RespawnSeconds);
    if (!car) co_return;
    const vexa::CompetitorCheckpointStatus& status = CompetitorCheckpointStatus[car];
    Track& track = *_activeRace->BaseData.TrackInstance;
    const Object& place = status.LastCheckpoint ? status.LastCheckpoint->Owner() : *track.StartPositions.front();
    controller.rigid().Teleport(FreeSpot(place, *car) + Vector3{0, RespawnHeight, 0}, place.Rotation());

    co_await FixedStep();
    if (!car) co_return;
    if (chassis) chassis->SetPlayerCarVisible(true);
    controller.rigid().SetKinematic(false);
    controller.rigid().SetVelocity(place.Forward() * RespawnSpeed);  // one mistake shall not cost the whole race
    std::erase_if(_respawning, [&](const Ref<CarBaseData>& other) { return !other || other.Get() == car.Get(); });
}

void StateRace::OnPauseButtonPressed() {
    if (!StateManager || StateManager->GetActiveState() != this) return;
    auto* pause = World::Instance().FindFirst<StatePaused>(true);
    if (!pause) return;
    pause->InitializeState(_activeRace, _onRaceRestart, _onRaceCancelled, [this] { SetUIVisible(true); });
    SetUIVisible(false);
    StateManager->SetActiveState(pause);
}

void StateRace::OnPaused(bool paused) {
    if (paused) OnPauseButtonPressed();
}

void StateRace::OnFocused(bool focused) {
    if (!focused && !EnvironmentSettings::Active().DisableRaceAutoPause) OnPauseButtonPressed();
}

}  // namespace vexa
