#include "race/rules/HotLapRules.h"

#include <algorithm>

#include "career/CompetitorData.h"
#include "gamedata/EventTierCalculator.h"
#include "player/record/PlayerData.h"

namespace vexa {

static RegisterComponent<HotLapRules> registered("HotLapRules");

void HotLapRules::InitializeLapTimesTracking() {
    _event = EventRaceManager::Instance().ActiveDailyEvent;
    PlayerCar& car = *_activeRace->Player.PlayerCar;
    constexpr int KeptLaps = 1;  // the best one
    const auto laps = std::make_shared<PlayerLapTimes>(&car, KeptLaps);
    // One of the ghosts may be the player's own best lap.
    for (const auto& opponent : _activeRace->BaseData.Opponents)
        if (opponent->UserId == PlayerData::Self->Profile.Id) laps->SetBestLap(opponent->Time);
    constexpr int CompletedLaps = 0;
    StartLapFrom(car, CompletedLaps);
    using Laps = std::vector<std::shared_ptr<PlayerLapTimes>>;
    _activeRace->Results.LapTimes = std::make_shared<Laps>(Laps{laps});
    _activeRace->Results.BestLapImproved = false;
    _timer->TimeLimit = _event->TimeLimit;
}

void HotLapRules::InitializeRacePositionTracker() {
    std::vector<PositionData>& places = _tracker->PositionData;
    PositionData player = PositionOf(CompetitorData(*PlayerData::Self), *_activeRace->Player.PlayerCar);
    player.IsLocal = true;
    player.Time = PositionData::NoTime;
    for (const Ref<OpponentCar>& car : _activeRace->BaseData.OpponentCars) {
        PositionData ghost = PositionOf(*car->CompetitorData, *car);
        ghost.Time = car->Data->Time;
        // Hot laps show tiers, not places.
        ghost.Placement = car->Data->EventTier();
        if (ghost.Id == player.Id) {  // the player himself takes the place of his old ghost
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

void HotLapRules::HandleNewLapTime(PlayerLapTimes& lapTimes) {
    if (PlayerData::Self->Profile.IsCheater) return;  // his laps count for nothing
    const bool isNewBest = lapTimes.UpdateLapTime(_timer->RaceTime);
    if (isNewBest) TakeBestLap(lapTimes.BestLap());
    _tracker->RefreshPositions();
    RestartRecording();
    if (FinishRaceCheck(lapTimes)) return;
    // The ghosts begin their laps anew, beside the player's next one.
    for (const Ref<OpponentCar>& ghost : _activeRace->BaseData.OpponentCars) ghost->OnStartRace();
}

// A new lap moves the player up, and others down.
static void ShowTiers(std::vector<PositionData>& places, const RaceEventData::Ghosts& ranking) {
    for (PositionData& entry : places) {
        const auto lap = std::ranges::find_if(
            ranking, [&](const GhostDTO& each) { return each.Player && each.Player->Id == entry.Id; });
        if (lap != ranking.end())
            entry.Placement = EventTierCalculator().CalculatePlayerEventTier(
                static_cast<int>(lap - ranking.begin()) + 1, static_cast<int>(ranking.size()));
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
