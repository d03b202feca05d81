#pragma once

#include "career/RaceObject.h"
#include "core/UseEngine.h"
#include "race/drivers/OpponentCar.h"
#include "race/rules/RacePositionTracker.h"
#include "race/rules/RaceTimer.h"
#include "track/build/Killzone.h"

namespace vexa {

// Sent on the track's EventManager when a car has finished the race, and the race goes on.
struct EventCompetitorFinishedRace : GameEvent {
    Ref<CarBaseData> Player;  // that car
};

// The rules of every race, also of one that nobody watches; StateRace only shows what is decided here. HotLapRules
// changes some of them.
//
// A lap leads through all checkpoints in their order and ends at the finish line. A car has finished when it has driven
// all laps of the race. While it drives, its position in the field is worked out again and again, and is kept in the
// car. When it has finished, it gets the next of the final positions, which are kept in the race's results.
//
// A car that strays, or leaves out a checkpoint, is killed: it disappears, and comes back a second later at the last
// checkpoint that it has passed in order.
class RaceRules : public Component {
public:
    std::vector<Ref<LapCheckPoint>> Checkpoints;    // in the order of a lap
    CheckpointStatuses CompetitorCheckpointStatus;  // how far each car is in its lap
    float PositionRefreshTime = 1;                  // seconds from one refresh of the positions to the next
    float PositionRefreshTimer = 0;                 // seconds since the last refresh, without pauses of the game
    // True: the race ends when the player finishes. False: everybody drives to the end.
    bool EndsWithPlayer = true;
    // Once all others have finished, the player may still drive for so many seconds. After that he is placed last.
    float SecondsForTheLast = 60;

    // True for a car that another device drives, in an online race. That device also tells of its laps.
    std::function<bool(const CarBaseData&)> IsDrivenElsewhere = [](const CarBaseData&) { return false; };
    // Tells of each car that is killed, and why.
    Signal<CarBaseData&, KillReason> CarKilled;
    Signal<CarBaseData&, PlayerLapTimes&> PlayerFinishedLap, OpponentFinishedLap;
    // Told when the player's race is over, and the final positions stand.
    Signal<CarBaseData&> PlayerFinished;

    // Takes over a race that has been set up.
    void Prepare(std::shared_ptr<RaceObject> race, RaceTimer& timer, RacePositionTrackerBase& tracker);
    // The lights are green.
    virtual void StartRace();
    // Called once in each frame: ends the player's race when his SecondsForTheLast are over, and refreshes the
    // positions when that is due. True when it has refreshed them.
    virtual bool UpdatePositions();
    void RefreshPositions();
    // Lets all cars roll out. In an online race, only the player's car rolls out, because the other cars are still
    // racing.
    void EndRace();
    // A cheat: ends the player's race at once. False when he has no car.
    bool QuickFinish();

    // True: the player gets control of his car. The opponents take control of their cars by themselves, in OnStartRace.
    // False: the player and all opponents lose control of their cars.
    void SetAllCarsEnabled(bool enable);
    // Called when a car that this device drives ends a lap.
    void CompetitorFinishedLap(CarBaseData& car);
    // Called when a car that another device drives has ended a lap, `raceTime` seconds after the start.
    void TakeLap(CarBaseData& car, float raceTime);
    // Whether the car of these lap times has finished, asked at the end of each lap.
    virtual bool FinishRaceCheck(const PlayerLapTimes& lapTimes) { return lapTimes.LapsFinished(); }

    static void Describe(auto& type) {
        type.Field("PositionRefreshTime", &RaceRules::PositionRefreshTime);
        type.Field("SecondsForTheLast", &RaceRules::SecondsForTheLast);
    }

protected:
    static bool IsPlayerCar(const CarBaseData& car) { return dynamic_cast<const PlayerCar*>(&car); }
    // Makes the car's entry for the tracker, with what the HUD shows of its driver.
    static PositionData PositionOf(const CompetitorData& driver, CarBaseData& car);
    // Notes that the car has completed that many laps, and drives towards the first checkpoint.
    void StartLapFrom(CarBaseData& car, int completedLaps);
    virtual void InitializeLapTimesTracking();
    virtual void InitializeRacePositionTracker();
    virtual void HandleNewLapTime(PlayerLapTimes& lapTimes);
    virtual void OpponentFinishedRace(CarBaseData& car);
    // Called when the player has finished: gives all cars their final positions. In an online race, only the player
    // gets his, because the other cars are still racing.
    virtual void PlaceAll(CarBaseData& player);

    std::shared_ptr<RaceObject> _activeRace;
    Ref<RaceTimer> _timer;
    Ref<RacePositionTrackerBase> _tracker;

private:
    // Listeners to the events of the track. They are called for every car, not only for the player's.
    void PlayerPassCheckPoint(const EventCompetitorPassCheckpoint& event);
    void OnCompetitorFinishedLapEvent(const EventCompetitorFinishedLap& event);
    void PlayerEnteredKillzone(const EventKillzoneEntered& event);

    void InitiateLapTimeTracking(CarBaseData& car);  // one car's part of InitializeLapTimesTracking
    void BeginNextLap(CarBaseData& car);
    void PlayerFinishedRace(CarBaseData& car);
    bool IsPlayerLast() const;
    // Notes for all cars how far they are behind the player now.
    void MeasureGaps(const CarBaseData& player);
    // Gives the car of these lap times the next of the final positions.
    void Place(const std::shared_ptr<PlayerLapTimes>& lapTimes);
    // True when that car has a final position.
    bool IsPlaced(const std::shared_ptr<PlayerLapTimes>& lapTimes) const;
    // Takes away the driver's control. A car that is driven here steers on along the road and slows down.
    void LetRollOut(CarBaseData& car);

    void Kill(CarBaseData& car, KillReason reason);
    Routine KillRoutine(Ref<CarBaseData> car);
    // Where a killed car comes back: at `place`, or beside `place` when another car stands there.
    Vector3 FreeSpot(const Object& place, const CarBaseData& car) const;

    std::vector<Ref<CarBaseData>> _killed;  // those that aren't back yet
    // The race time at the last refresh of the positions. It shows whether the game was paused since then while an
    // online race went on: if so, the positions are refreshed at once.
    float _refreshedAt = 0;
};

}  // namespace vexa
