#pragma once

#include "track/build/LapCheckPoint.h"

namespace vexa {

// How far a car is in its lap; the race keeps one for each car.
struct CompetitorCheckpointStatus {
    Ref<LapCheckPoint> LastCheckpoint;
    Ref<LapCheckPoint> NextCheckpoint;
    int CurrentCheckpointIndex = 0;  // checkpoints passed in order in this lap
    int CurrentLap = 0;              // laps completed
};

}  // namespace vexa
