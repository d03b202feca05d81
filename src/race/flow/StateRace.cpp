#include "race/flow/StateRace.h"

#include <algorithm>

#include "core/flow/StateManager.h"
#include "core/sound/SoundManager.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "race/flow/StatePaused.h"
#include "race/rules/SettleRace.h"

namespace vexa {

static RegisterComponent<StateRace> registered("StateRace");
static RegisterCall<&StateRace::OnPauseButtonPressed> pauses("StateRace.OnPauseButtonPressed");
static RegisterCall<&StateRace::QuickFinish> finishes("StateRace.QuickFinish");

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

    Rules->Prepare(_activeRace, *RaceTimer, *inspPositionTracker);
    Rules->PlayerFinishedLap.Add(this, [this](CarBaseData&, PlayerLapTimes& lapTimes) { PlayerFinishedLap(lapTimes); });
    Rules->PlayerFinished.Add(this, [this](CarBaseData&) { PlayerFinishedRace(); });
    Rules->CarKilled.Add(this, [this](CarBaseData& car, KillReason reason) { TellWhyPutBack(car, reason); });
    InitializeLapTimesTracking();
    InitializeRacePositionTracker();

    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    if (QuickFinishButton) QuickFinishButton->SetActive(settings.CheatsActive);
    if (settings.DisableInGameUI)
        for (const Ref<Object>& element : inspHidableUIElements) element->SetActive(false);

    const auto& opponents = _activeRace->BaseData.Opponents;
    const auto bots = std::count_if(opponents.begin(), opponents.end(), [](const auto& o) { return o->Bot; });
    // For analytics, in case the player gives up the race.
    stateRaceRuntimeData = {.TrackName = _activeRace->BaseData.TrackInstance->GetTrackData().TrackName,
                            .botCount = static_cast<int>(bots),
                            .raceDuration = 0};
    StateRaceRuntimeDataIsSet = true;
}

// The reason slides over the screen, as the notice of a new lap does.
void StateRace::TellWhyPutBack(const CarBaseData& car, KillReason reason) {
    // For KILLZONE, STUCK, OFF_ROAD and WRONG_CHECKPOINT.
    static constexpr const char* Words[] = {"Off Track", "Stuck", "Off Track", "Wrong Way"};
    if (FeedbackContainer && &car == _activeRace->Player.PlayerCar.Get())
        FeedbackContainer->ShowLapFinishAnimation(
            Localization::Translate("Race/HUD/Put Back/" + std::string(Words[static_cast<std::size_t>(reason)])));
}

void StateRace::InitializeLapTimesTracking() {
    const PlayerLapTimes& player = *_activeRace->Results.LapTimes->front();  // the player's car is the first
    _playerBestLap = player.BestLap();
    if (StopwatchContainer) StopwatchContainer->Initialize();
}

void StateRace::InitializeRacePositionTracker() {
    if (PositionsContainer) PositionsContainer->Initialize(inspPositionTracker->PositionData);
    UpdatePositionsInUI();
}

void StateRace::OnStateActivated() {
    Owner().SetActive(true);
    SetViewRootVisible(true);  // ControlView is in sight since the countdown
    StartRace();
}

void StateRace::StartRace() {
    SoundManager::TurnVolume(true);  // the last finish has lowered it
    Rules->StartRace();
}

void StateRace::SetUIVisible(bool visible) {
    SetViewRootVisible(visible);
    if (ControlView) ControlView->SetActive(visible);
}

void StateRace::UpdateState() {
    if (StopwatchContainer) {
        const float timeInThisLap = RaceTimer->RaceTime - LapsUsedTime;
        StopwatchContainer->UpdateRaceTime(timeInThisLap);
    }
    if (Rules->UpdatePositions()) UpdatePositionsInUI();
}

void StateRace::UpdatePositionsInUI() {
    if (!PositionsContainer) return;
    for (const PositionData& entry : inspPositionTracker->PositionData)
        PositionsContainer->UpdatePosition(entry.CarBaseData->CurrentPosition, entry);
}

void StateRace::OnFrame() {
    if (StateRaceRuntimeDataIsSet) stateRaceRuntimeData.raceDuration += Time::Delta();
}

void StateRace::PlayerFinishedLap(PlayerLapTimes& lapTimes) {
    const float previous = std::exchange(_playerBestLap, lapTimes.BestLap());
    if (StopwatchContainer) StopwatchContainer->UpdateLapTimes(lapTimes, _playerBestLap, previous);
    LapsUsedTime = lapTimes.TotalLapsDuration();
}

void StateRace::PlayerFinishedRace() {
    UpdatePositionsInUI();
    // In an online race, the car may finish while the player has the pause menu open. The menu is closed, and this
    // state is the active one again.
    if (State == StateParented) StateManager->EndChildStates({this});
    const bool hasLeft = State != StateActive;  // then the car only rolls on until the curtain is closed
    if (hasLeft) return;
    // An online race is settled later, once the relay has made sure of the player's place.
    if (_activeRace->BaseData.RaceType != RaceType::Multiplayer) SettleRace(*_activeRace);
    SoundManager::TurnVolume(false);
    SoundManager::PlayUISound("GAME_race_end", 0.75f);
    constexpr bool Loops = true;
    SoundManager::PlayUISound("GAME_race_end_loop", 0.6f, Loops);
    Start(FinishRaceRoutine());
}

Routine StateRace::FinishRaceRoutine() {
    if (ControlView) ControlView->SetActive(false);
    Rules->EndRace();
    EndState();
    _onRaceFinished(_activeRace);
    co_return;  // nothing to wait for so far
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
    const bool hasCar = Rules->QuickFinish();  // with a car, this leads to PlayerFinishedRace
    if (!hasCar) Start(FinishRaceRoutine());
}

void StateRace::OnPauseButtonPressed() {
    if (!StateManager || StateManager->GetActiveState() != this) return;
    auto* pause = World::Instance().FindFirst<StatePaused>(InactiveToo);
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
