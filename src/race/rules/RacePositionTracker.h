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
    static constexpr float NoTime = 9999.9f;  // longer than any lap, so that it comes last in the order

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

    // These two are only set in hot laps.
    float Time = 0;  // seconds of the driver's best lap; NoTime while he has none
    // In spite of its name, this is the driver's tier in the event. His place is the CurrentPosition of his car.
    int Placement = -1;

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
using HotLapPositionData = PositionData;  // hot laps use the same record

// Works out the places and tells them to the cars.
class RacePositionTrackerBase : public Component {
public:
    std::vector<vexa::PositionData> PositionData;
    std::vector<Vector3> WaypointPositions;  // the points of the route along the main road
    // Where the road forks, cars can take different routes. This lists the points of each route, the main one included.
    // All routes have as many points as WaypointPositions. On a track without a fork, the list is empty.
    std::vector<std::vector<Vector3>> Routes;
    // How many seconds the cars have driven on while this game paused or stalled, as they do in an online race.
    // After the pause, RaceRules lets it go down slowly, because other players' cars need a moment to reach their true
    // places on this device.
    float SecondsUnseen = 0;
    // When SecondsUnseen is longer than this, a car may have passed more route points than CheckClosestWaypoint looks
    // ahead. Then the tracker first searches farther, with FindAhead.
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
    // Searches all route points that a car can have reached from `current` on within SecondsUnseen, up to the end of
    // the lap. Returns the index of the one that is nearest to `carPosition`.
    int FindAhead(Vector3 carPosition, int current) const;

    std::vector<float> _metresTo;  // from the first route point to each; the last entry is the whole lap
};

// Orders the cars by their best laps.
class HotlapRacePositionTracker : public RacePositionTrackerBase {
public:
    void RefreshPositions() override;
};

}  // namespace vexa
