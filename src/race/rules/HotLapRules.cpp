#include "race/rules/HotLapRules.h"

#include <algorithm>

#include "career/CompetitorData.h"
#include "gamedata/EventTierCalculator.h"
#include "player/record/PlayerData.h"

// In hot laps the player drives beside ghosts: cars that repeat a recorded lap. Most are laps of other drivers; one may
// be his own best lap of an earlier race. All these drivers are ranked by their best laps, and this ranking is cut into
// tiers.
namespace vexa {

static RegisterComponent<HotLapRules> registered("HotLapRules");

void HotLapRules::InitializeLapTimesTracking() {
    _event = EventRaceManager::Instance().ActiveDailyEvent;
    PlayerCar& car = *_activeRace->Player.PlayerCar;
    constexpr int KeptLaps = 1;  // the best one
    const auto laps = std::make_shared<PlayerLapTimes>(&car, KeptLaps);
    for (const auto& ghost : _activeRace->BaseData.Opponents) {
        const bool isOwn = ghost->UserId == PlayerData::Self->Profile.Id;
        if (isOwn) laps->SetBestLap(ghost->Time);
    }
    constexpr int CompletedLaps = 0;
    StartLapFrom(car, CompletedLaps);
    using Laps = std::vector<std::shared_ptr<PlayerLapTimes>>;
    _activeRace->Results.LapTimes = std::make_shared<Laps>(Laps{laps});
    _activeRace->Results.BestLapImproved = false;
    _timer->TimeLimit = _event->TimeLimit;
}

// Lists the drivers with their best laps. In spite of its name, `Placement` is a driver's tier.
void HotLapRules::InitializeRacePositionTracker() {
    std::vector<PositionData>& places = _tracker->PositionData;
    PositionData player = PositionOf(CompetitorData(*PlayerData::Self), *_activeRace->Player.PlayerCar);
    player.IsLocal = true;
    player.Time = PositionData::NoTime;
    for (const Ref<OpponentCar>& car : _activeRace->BaseData.OpponentCars) {
        PositionData ghost = PositionOf(*car->CompetitorData, *car);
        ghost.Time = car->Data->Time;
        ghost.Placement = car->Data->EventTier();
        const bool isOwn = ghost.Id == player.Id;
        if (isOwn) {  // the player isn't listed twice
            player.Time = ghost.Time;
            player.Placement = ghost.Placement;
        } else {
            places.push_back(ghost);
        }
    }
    places.push_back(player);
    _tracker->RefreshPositions();
}

void HotLapRules::StartRace() {
    RaceRules::StartRace();
    _recorder = &Owner().GetOrAdd<GhostRecorder>();
    RestartRecording();
}

void HotLapRules::RestartRecording() { _recorder->StartRecording(_activeRace->Player.PlayerCar->Owner()); }

// RaceRules calls this at the end of each lap, and then ends the race if its time is up.
void HotLapRules::HandleNewLapTime(PlayerLapTimes& lapTimes) {
    if (PlayerData::Self->Profile.IsCheater) return;  // his laps count for nothing, and the ghosts drive only one lap
    const bool isNewBest = lapTimes.UpdateLapTime(_timer->RaceTime);
    if (isNewBest) TakeBestLap(lapTimes.BestLap());
    _tracker->RefreshPositions();
    RestartRecording();
    const bool isTimeUp = FinishRaceCheck(lapTimes);
    if (isTimeUp) return;
    // The ghosts begin their laps anew, beside the player's next one.
    for (const Ref<OpponentCar>& ghost : _activeRace->BaseData.OpponentCars) ghost->OnStartRace();
}

// Gives each driver his tier in `ranking`, which has the fastest lap first: a new lap moves the player up, and others
// down.
static void ShowTiers(std::vector<PositionData>& drivers, const RaceEventData::Ghosts& ranking) {
    for (PositionData& driver : drivers) {
        const auto lap = std::ranges::find_if(
            ranking, [&](const GhostDTO& each) { return each.Player && each.Player->Id == driver.Id; });
        if (lap == ranking.end()) continue;
        const int position = static_cast<int>(lap - ranking.begin()) + 1;
        const int count = static_cast<int>(ranking.size());
        driver.Placement = EventTierCalculator().CalculatePlayerEventTier(position, count);
    }
}

void HotLapRules::TakeBestLap(float seconds) {
    for (PositionData& entry : _tracker->PositionData)
        if (entry.IsLocal) entry.Time = seconds;
    const GhostData lap = _recorder->GetGhostData();
    _activeRace->Results.BestLapImproved = true;
    _activeRace->Results.PlayerGhostData = std::make_shared<GhostData>(lap);
    if (!EventRaceManager::Submit(_event, seconds, lap)) LapCameTooLate();
    if (_event->Leaderboard) ShowTiers(_tracker->PositionData, *_event->Leaderboard);
}

}  // namespace vexa
