#pragma once

#include "track/build/LapCheckPoint.h"

namespace vexa {

// How far a car is in its lap; the race keeps one for each car.
struct CompetitorCheckpointStatus {
    Ref<LapCheckPoint> LastCheckpoint;
    Ref<LapCheckPoint> NextCheckpoint;
    int CurrentCheckpointIndex = 0;  // how many checkpoints the car has passed in this lap
    int CurrentLap = 0;              // how many laps it has completed
};

}  // namespace vexa
