#include "race/flow/StateRaceHotLap.h"

#include <limits>

#include "backend/ServerAPI.h"
#include "career/CompetitorData.h"
#include "core/sound/SoundManager.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/InGameNotificationPanel.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "player/StatsManager.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerDataParser.h"

namespace vexa {

static RegisterComponent<StateRaceHotLap> registered("StateRaceHotLap");

static constexpr float NoTime = 9999.9f;  // behind every ghost

std::shared_ptr<OpponentData> StateRaceHotLap::OwnGhost() const {
    for (const auto& opponent : _activeRace->BaseData.Opponents)
        if (opponent->UserId == PlayerData::Self->Profile.Id) return opponent;
    return nullptr;
}

void StateRaceHotLap::InitializeLapTimesTracking() {
    StateRace::InitializeLapTimesTracking();
    _event = EventRaceManager::Instance().ActiveDailyEvent;
    PlayerCar& car = *_activeRace->Player.PlayerCar;
    const auto own = OwnGhost();
    const auto laps = std::make_shared<PlayerLapTimes>(&car, 1);
    if (own) laps->SetBestLap(own->Time);
    _playerBestLap = laps->BestLap();
    InitializeStatus(car);
    using Laps = std::vector<std::shared_ptr<PlayerLapTimes>>;
    _activeRace->Results.LapTimes = std::make_shared<Laps>(Laps{laps});
    _activeRace->Results.BestLapImproved = false;

    RaceTimer->TimeLimit = _event->TimeLimit;
    if (!StopwatchContainer) return;
    StopwatchContainer->UpdateBestLapTimeField(own ? own->Time : 0);
    StopwatchContainer->ShowCountdownDisplay(_event->TimeLimit > 0);
}

static PositionData PositionOf(const CompetitorData& driver, CarBaseData& car) {
    PositionData entry;
    entry.Id = driver.UserID;
    entry.CarBaseData = &car;
    entry.CompetitorName = driver.Name;
    entry.VIP = driver.VIP;
    entry.Flag = MasterCatalog::SpriteCatalog().GetPlayerFlag(driver.CountryCode);
    entry.Avatar = MasterCatalog::SpriteCatalog().GetPlayerAvatar(driver.Avatar);
    return entry;
}

void StateRaceHotLap::InitializeRacePositionTracker(RaceObject& race) {
    std::vector<PositionData>& places = inspPositionTracker->PositionData;
    PositionData player = PositionOf(CompetitorData(*PlayerData::Self), *race.Player.PlayerCar);
    player.IsLocal = true;
    player.Time = NoTime;
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars) {
        PositionData ghost = PositionOf(*car->CompetitorData, *car);
        ghost.Time = car->Data->Time;
        ghost.Placement = car->Data->EventTier();
        if (ghost.Id == player.Id) {  // the player himself takes the place of his old ghost
            player.Time = ghost.Time;
            player.Placement = ghost.Placement;
        } else {
            places.push_back(ghost);
        }
    }
    places.push_back(player);
    if (PositionsContainer) {
        PositionsContainer->Owner().SetActive(true);
        PositionsContainer->Initialize(places);
    }
    ShowPlaces();
}

void StateRaceHotLap::ShowPlaces() {
    inspPositionTracker->RefreshPositions();
    UpdatePositionsInUI();
}

void StateRaceHotLap::StartRace() {
    StateRace::StartRace();
    _recorder = &Owner().GetOrAdd<GhostRecorder>();
    RestartRecording();
    if (LapCounter) LapCounter->Owner().Parent()->SetActive(false);
}

void StateRaceHotLap::RestartRecording() { _recorder->StartRecording(_activeRace->Player.PlayerCar->Owner()); }

void StateRaceHotLap::UpdateState() {
    if (StopwatchContainer) {
        StopwatchContainer->UpdateRaceTime(RaceTimer->RaceTime - _raceTime);
        StopwatchContainer->UpdateCountdownTimer(RaceTimer->TimeLeft(), RaceTimer->TimeLeftPercent());
    }
    const Vector3 player = _activeRace->Player.PlayerCar->Owner().Position();
    for (const Ref<OpponentCar>& ghost : _activeRace->BaseData.OpponentCars) ghost->SetGhostFade(player);
}

void StateRaceHotLap::HandleNewLapTime(PlayerLapTimes& lapTimes, CarBaseData&) {
    if (PlayerData::Self->Profile.IsCheater) return;
    const bool isImproved = lapTimes.UpdateLapTime(RaceTimer->RaceTime);
    if (isImproved) {
        for (PositionData& entry : inspPositionTracker->PositionData)
            if (entry.IsLocal) entry.Time = lapTimes.BestLap();
        _activeRace->Results.BestLapImproved = true;
        SaveRecording(lapTimes.BestLap());
    }
    RestartRecording();
}

void StateRaceHotLap::SaveRecording(float time) {
    const PlayerData& player = *PlayerData::Self;
    const PlayerProfile& profile = player.Profile;
    const GhostData lap = _recorder->GetGhostData();
    _activeRace->Results.PlayerGhostData = std::make_shared<GhostData>(lap);

    GhostDTO ghost;
    ghost.Id = profile.Id;
    ghost.TrackId = _activeRace->RaceInfo.TrackData.Id;
    ghost.Time = time;
    ghost.GhostData = lap.Text();
    ghost.EventGhostData = {_event->EventId, _event->PoolId};
    PlayerDTO& driver = ghost.Player.emplace();
    driver.Id = profile.Id;
    driver.Profile = {CompetitorData::NameOf(player),
                      profile.CountryCode,
                      profile.Avatar,
                      profile.IsCheater,
                      profile.IsVIP,
                      profile.ShortId};
    driver.Setups.emplace().CarBuilds = {PlayerDataParser().CompressCarPartBuild(*player.PlayerBuilds.ActiveBuild())};

    if (!_event->PlayerGhost) StatsManager::Instance().Count(StatIds::DAILY_RACE_EVENT_RESULT_SUBMITTED);
    _event->SetPlayerGhost(ghost);
    // Its laps no longer count when the day has ended on the way.
    if (_event->EndTime > 0 && TimeUtils::RemainingTime(_event->EndTime) <= 0)
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification("Events/Daily/Over");
    ServerAPI::VexaEventAPI::SendGhost([event = _event](const auto& result) { event->SetLeaderboard(result.Data); },
                                       ghost, true);
}

void StateRaceHotLap::PlayerFinishedLap(CarBaseData&, PlayerLapTimes& lapTimes) {
    const float lap = RaceTimer->RaceTime - std::exchange(_raceTime, RaceTimer->RaceTime);
    if (PlayerData::Self->Profile.IsCheater) {
        if (FeedbackContainer)
            FeedbackContainer->ShowLapFinishAnimation(
                Localization::Translate("Race/HUD/LapNotifications/Lap Disqualified"));
        return;
    }
    const float previousBest = std::exchange(_playerBestLap, lapTimes.BestLap());
    LapsUsedTime = lapTimes.TotalLapsDuration();
    ShowPlaces();
    if (StopwatchContainer) StopwatchContainer->UpdateLapTimes(_playerBestLap, lap, previousBest);
    if (FinishRaceCheck(lapTimes)) return;
    SoundManager::PlayUISound("GAME_lap");
    for (const Ref<OpponentCar>& ghost : _activeRace->BaseData.OpponentCars) ghost->OnStartRace();
}

}  // namespace vexa
