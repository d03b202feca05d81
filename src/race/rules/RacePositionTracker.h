#pragma once

#include <map>

#include "engine/ui/Image.h"
#include "gamedata/SpriteCatalog.h"
#include "race/rules/PassTimes.h"
#include "track/rules/CompetitorCheckpointStatus.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

using CheckpointStatuses = std::map<CarBaseData*, CompetitorCheckpointStatus>;

// One car's place in the race, with what the HUD shows of its driver.
struct PositionData {
    static constexpr float NoTime = 9999.9f;  // sorts the player behind all others

    std::string Id;
    Ref<vexa::CarBaseData> CarBaseData;
    std::string CompetitorName;
    Sprite Flag, Avatar;
    bool IsLocal = false;
    bool VIP = false;
    Vector3 NextWaypointPosition;
    int WaypointIndex = 0;  // the route point that the car has reached
    PassTimes Passed;       // when the car was where on the road
    bool IsFinished = false;
    float Time = 0;      // seconds of the best lap, in hot laps; NoTime before the player's first
    int Placement = -1;  // in hot laps, the driver's event tier; the place in the race is the car's CurrentPosition

    // True when the car's driver has left the race.
    bool IsOut() const { return !IsFinished && CarBaseData && !CarBaseData->Owner().IsActive(); }
    int CurrentLap() const { return _currentLap; }
    void SetCurrentLap(int lap) {
        if (lap != _currentLap) WaypointIndex = 0;
        _currentLap = lap;
    }
    float DistanceNextCheckpoint() const { return Distance(CarBaseData->Owner().Position(), NextWaypointPosition); }

private:
    int _currentLap = 0;
};
using HotLapPositionData = PositionData;  // hot laps need no more than that

// Works out the places and tells them to the cars.
class RacePositionTrackerBase : public Component {
public:
    std::vector<vexa::PositionData> PositionData;
    std::vector<Vector3> WaypointPositions;
    // On a track whose road forks, the points of each route, as many as in WaypointPositions; else empty.
    std::vector<std::vector<Vector3>> OtherWays;
    // For how long the cars have driven on while this game paused or stalled, as RaceRules tells. After more than
    // LongestStep seconds a car may have passed more route points than CheckClosestWaypoint looks ahead: then FindAhead
    // searches first.
    float SecondsUnseen = 0;
    static constexpr float LongestStep = 2;

    virtual void RefreshTrackerDatas(const CheckpointStatuses& statuses) {}
    virtual void RefreshPositions() {}
    virtual void SetCarFinishedRace(const CarBaseData& car) {}
};

// Orders the cars by laps, then by progress along the route, then by the way to its next point.
class AIRacePositionTracker : public RacePositionTrackerBase {
public:
    void RefreshTrackerDatas(const CheckpointStatuses& statuses) override;
    void RefreshPositions() override;
    void SetCarFinishedRace(const CarBaseData& car) override;

    // The index of the route point that the car has reached. The search begins at `current`, and goes on to the next
    // point while that is nearer to the car, for at most four points.
    static int CheckClosestWaypoint(Vector3 carPosition, const std::vector<Vector3>& waypoints, int current);

private:
    void MeasureRoute();
    // The nearest of the route points that a car can have reached unseen, in this lap.
    int FindAhead(Vector3 carPosition, int current) const;

    std::vector<float> _metresTo;  // from the first route point to each; the last entry is the whole lap
};

// Orders the cars by their best laps.
class HotlapRacePositionTracker : public RacePositionTrackerBase {
public:
    void RefreshPositions() override;
};

}  // namespace vexa
