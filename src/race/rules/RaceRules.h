#pragma once

#include "career/RaceObject.h"
#include "core/UseEngine.h"
#include "race/drivers/OpponentCar.h"
#include "race/rules/RacePositionTracker.h"
#include "race/rules/RaceTimer.h"
#include "track/build/Killzone.h"

namespace vexa {

// Sent on the track's EventManager: a car other than the player's has finished.
struct EventCompetitorFinishedRace : GameEvent {
    Ref<CarBaseData> Player;  // that car
};

// The rules of every race, also of one that nobody watches: the order of checkpoints, laps, cars put back on the road,
// the final places. Here, all drive a fixed number of laps; HotLapRules changes that. StateRace only shows what is
// decided here.
class RaceRules : public Component {
public:
    CheckpointStatuses CompetitorCheckpointStatus;
    std::vector<Ref<LapCheckPoint>> Checkpoints;
    float PositionRefreshTime = 1;   // seconds from one refresh of the places to the next
    float PositionRefreshTimer = 0;  // seconds since the last one
    bool EndsWithPlayer = true;      // else everybody drives to the end
    // Seconds for which the player may still drive once all others have finished. Then he is placed behind them.
    float SecondsForTheLast = 60;

    // For online races: cars whose laps another game tells.
    std::function<bool(const CarBaseData&)> IsDrivenElsewhere = [](const CarBaseData&) { return false; };
    // Tells of each car that is taken off the road, and why.
    Signal<CarBaseData&, KillReason> CarKilled;
    Signal<CarBaseData&, PlayerLapTimes&> PlayerFinishedLap, OpponentFinishedLap;
    // Told when the player's race is over, and the final positions stand.
    Signal<CarBaseData&> PlayerFinished;

    // Takes over a race that has been set up.
    void Prepare(std::shared_ptr<RaceObject> race, RaceTimer& timer, RacePositionTrackerBase& tracker);
    // The lights are green.
    virtual void StartRace();
    // Called once in each frame: ends the player's race when its time is up, and refreshes the places when that is due.
    // True when it has refreshed them.
    virtual bool UpdatePositions();
    void RefreshPositions();
    // Stops the cars: online only the player's, the others still drive.
    void EndRace();
    // Ends the player's race at once; false when he has no car.
    bool QuickFinish();

    void SetAllCarsEnabled(bool enable);
    // A car that is driven here ends a lap now.
    void CompetitorFinishedLap(CarBaseData& car);
    // A car that is driven elsewhere has ended a lap, `raceTime` seconds after the start.
    void TakeLap(CarBaseData& car, float raceTime);
    virtual bool FinishRaceCheck(const PlayerLapTimes& lapTimes) { return lapTimes.LapsFinished(); }

    static void Describe(auto& type) {
        type.Field("PositionRefreshTime", &RaceRules::PositionRefreshTime);
        type.Field("SecondsForTheLast", &RaceRules::SecondsForTheLast);
    }

protected:
    static bool IsPlayerCar(const CarBaseData& car) { return dynamic_cast<const PlayerCar*>(&car); }
    // What the HUD shows of the driver of that car.
    static PositionData PositionOf(const CompetitorData& driver, CarBaseData& car);
    // The car has completed that many laps, and drives towards the first checkpoint.
    void StartLapFrom(CarBaseData& car, int completedLaps);
    virtual void InitializeLapTimesTracking();
    virtual void InitializeRacePositionTracker();
    virtual void HandleNewLapTime(PlayerLapTimes& lapTimes);
    virtual void OpponentFinishedRace(CarBaseData& car);
    // Settles the final positions of all, once the player has finished.
    virtual void PlaceAll(CarBaseData& player);

    std::shared_ptr<RaceObject> _activeRace;
    Ref<RaceTimer> _timer;
    Ref<RacePositionTrackerBase> _tracker;

private:
    // In spite of their names, these listeners hear of all cars.
    void PlayerPassCheckPoint(const EventCompetitorPassCheckpoint& event);
    void OnCompetitorFinishedLapEvent(const EventCompetitorFinishedLap& event);
    void PlayerEnteredKillzone(const EventKillzoneEntered& event);

    void InitiateLapTimeTracking(CarBaseData& car);  // one car's part of InitializeLapTimesTracking
    void PlayerFinishedRace(CarBaseData& car);
    bool IsPlayerLast() const;
    // Notes for all cars how far they are behind the player now.
    void MeasureGaps(const CarBaseData& player);
    // Gives the car of these lap times the next of the final positions.
    void Place(const std::shared_ptr<PlayerLapTimes>& lapTimes);
    bool IsPlaced(const std::shared_ptr<PlayerLapTimes>& lapTimes) const;
    void BeginNextLap(CarBaseData& car);
    // Takes the car off the road, and puts it back at its last checkpoint a moment later.
    void Kill(CarBaseData& car, KillReason reason);
    // Takes away the driver's control. A car that is driven here steers on along the road and slows down.
    void LetRollOut(CarBaseData& car);
    // At that place, or beside it when another car stands there.
    Vector3 FreeSpot(const Object& place, const CarBaseData& car) const;
    Routine KillRoutine(Ref<CarBaseData> car);

    std::vector<Ref<CarBaseData>> _respawning;
    // Race time of the last refresh. An online race goes on while this game pauses: this tells for how long.
    float _refreshed = 0;
};

}  // namespace vexa
