#include "race/flow/StateRaceAI.h"

#include <algorithm>

#include "career/CompetitorData.h"
#include "core/sound/SoundManager.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "race/rules/SetUpRace.h"
#include "track/rules/GoalCheckPoint.h"

namespace vexa {

static RegisterComponent<StateRaceAI> registered("StateRaceAI");
static RegisterComponent<RaceTimer> timer("RaceTimer");

void StateRaceAI::InitiateLapTimeTracking(CarBaseData& car) {
    _activeRace->Results.LapTimes->push_back(std::make_shared<PlayerLapTimes>(&car, _activeRace->BaseData.LapCount));
    InitializeStatus(car);
}

void StateRaceAI::InitializeLapTimesTracking() {
    StateRace::InitializeLapTimesTracking();
    RaceObjectResults& results = _activeRace->Results;
    results.LapTimes = std::make_shared<std::vector<std::shared_ptr<PlayerLapTimes>>>();
    results.FinalPositions.clear();
    for (CarBaseData* car : CarsOf(*_activeRace)) InitiateLapTimeTracking(*car);
    _playerBestLap = results.LapTimes->front()->BestLap();
}

void StateRaceAI::InitializeRacePositionTracker(RaceObject& race) {
    if (!inspPositionTracker) return;
    const Vector3 first = Checkpoints.empty() ? Vector3{} : Checkpoints.front()->Owner().Position();
    int position = 0;
    for (CarBaseData* car : CarsOf(*_activeRace)) {
        car->CurrentPosition = ++position;
        PositionData entry;
        entry.CarBaseData = car;
        entry.NextWaypointPosition = first;
        entry.IsLocal = IsPlayerCar(*car);
        std::string flag, avatar;
        if (entry.IsLocal && PlayerData::Self) {
            const PlayerProfile& profile = PlayerData::Self->Profile;
            entry.CompetitorName = CompetitorData::NameOf(*PlayerData::Self);
            entry.VIP = profile.IsVIP;
            flag = profile.CountryCode;
            avatar = profile.Avatar;
        } else if (car->CompetitorData) {
            entry.CompetitorName = car->CompetitorData->Name;
            entry.VIP = car->CompetitorData->VIP;
            flag = car->CompetitorData->CountryCode;
            avatar = car->CompetitorData->Avatar;
        }
        entry.Flag = MasterCatalog::SpriteCatalog().GetPlayerFlag(flag);
        entry.Avatar = MasterCatalog::SpriteCatalog().GetPlayerAvatar(avatar);
        inspPositionTracker->PositionData.push_back(entry);
    }
    if (auto* route = race.BaseData.TrackInstance->Owner().GetInChildren<Drv_AIWaypointsContainer>(true))
        inspPositionTracker->WaypointPositions = route->waypointsPositions();
    if (PositionsContainer) PositionsContainer->Initialize(inspPositionTracker->PositionData);
    UpdatePositionsInUI();
}

void StateRaceAI::ShowLap(int lap) {
    const int laps = _activeRace->BaseData.LapCount;
    if (LapCounter)
        LapCounter->Value = "<color=#ffa71a><size=140%>" + std::to_string(std::clamp(lap, 1, laps)) +
                            "</size></color>/" + std::to_string(laps);
}

void StateRaceAI::StartRace() {
    StateRace::StartRace();
    PositionRefreshTimer = PositionRefreshTime;  // the grid's order shows at once
    ShowLap(1);
}

void StateRaceAI::UpdateState() {
    StateRace::UpdateState();
    PositionRefreshTimer += Time::Delta();
    if (PositionRefreshTimer <= PositionRefreshTime) return;
    PositionRefreshTimer = 0;
    RefreshPositions();
}

void StateRaceAI::RefreshPositions() {
    if (!inspPositionTracker) return;
    const GoalCheckPoint* goal = _activeRace->BaseData.TrackInstance->Goal;
    inspPositionTracker->RefreshTrackerDatas(CompetitorCheckpointStatus, goal ? goal->Owner().Position() : Vector3{});
    inspPositionTracker->RefreshPositions();
    UpdatePositionsInUI();
}

void StateRaceAI::PlayerFinishedLap(CarBaseData& car, PlayerLapTimes& lapTimes) {
    StateRace::PlayerFinishedLap(car, lapTimes);
    ++CompetitorCheckpointStatus[&car].CurrentLap;
    const int next = lapTimes.LapIndex() + 1, laps = _activeRace->BaseData.LapCount;
    ShowLap(next);
    if (next > laps) return;
    SoundManager::PlayUISound(next == laps ? "GAME_last_lap" : "GAME_lap");
    if (FeedbackContainer) FeedbackContainer->ShowLapFinishAnimation(next, laps);
}

void StateRaceAI::OpponentFinishedLap(CarBaseData& car) {
    StateRace::OpponentFinishedLap(car);
    ++CompetitorCheckpointStatus[&car].CurrentLap;
}

void StateRaceAI::TakeLap(CarBaseData& car, float raceTime) {
    const auto lapTimes = _activeRace->Results.LapTimesOf(car);
    lapTimes->AddLapTime(raceTime);
    vexa::CompetitorCheckpointStatus& status = CompetitorCheckpointStatus[&car];
    status = {nullptr, Checkpoints.empty() ? nullptr : Checkpoints.front().Get(), 0, status.CurrentLap};
    OpponentFinishedLap(car);
    if (lapTimes->LapsFinished()) OpponentFinishedRace(car);
}

bool StateRaceAI::IsPlaced(const std::shared_ptr<PlayerLapTimes>& lapTimes) const {
    const auto& placed = _activeRace->Results.FinalPositions;
    return std::find(placed.begin(), placed.end(), lapTimes) != placed.end();
}

// Places on the display are up to a second old: those who are home show the one that counts.
void StateRaceAI::Place(const std::shared_ptr<PlayerLapTimes>& lapTimes) {
    auto& placed = _activeRace->Results.FinalPositions;
    placed.push_back(lapTimes);
    lapTimes->Competitor()->CurrentPosition = static_cast<int>(placed.size());
}

void StateRaceAI::OpponentFinishedRace(CarBaseData& car) {
    const auto lapTimes = _activeRace->Results.LapTimesOf(car);
    if (!IsPlaced(lapTimes)) Place(lapTimes);
    StateRace::OpponentFinishedRace(car);
}

void StateRaceAI::PlayerFinishedRace(CarBaseData& car) {
    RaceObjectResults& results = _activeRace->Results;
    const auto lapTimes = results.LapTimesOf(car);
    if (IsPlaced(lapTimes)) return;
    RefreshPositions();
    Place(lapTimes);
    if (_activeRace->RaceInfo.RaceType != RaceType::Multiplayer) {
        // Those still on the way are placed as they drive now.
        std::vector<std::shared_ptr<PlayerLapTimes>> racing;
        for (const auto& other : *results.LapTimes)
            if (!IsPlaced(other)) racing.push_back(other);
        std::stable_sort(racing.begin(), racing.end(), [](const auto& a, const auto& b) {
            return a->Competitor()->CurrentPosition < b->Competitor()->CurrentPosition;
        });
        for (const auto& other : racing) Place(other);
    }
    UpdatePositionsInUI();
    StateRace::PlayerFinishedRace(car);
}

}  // namespace vexa
