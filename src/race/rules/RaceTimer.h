#pragma once

#include <algorithm>

#include "core/UseEngine.h"

namespace vexa {

// The race's clock. Until the lights are green it is disabled, and stands still.
class RaceTimer : public Component {
public:
    float TimeLimit = 0;  // seconds; 0: the race has none
    float RaceTime = 0;   // seconds since the start

    float TimeLeft() const { return std::max(TimeLimit - RaceTime, 0.0f); }
    // In truth a share, from 0 to 1.
    float TimeLeftPercent() const { return RaceTime < TimeLimit ? (TimeLimit - RaceTime) / TimeLimit : 0; }

    // Cars move and cross the line in physics steps, so the clock counts in these steps, too. Lap times then don't
    // depend on the frame rate.
    void OnFixedStep() override { RaceTime += Time::Delta(); }
};

}  // namespace vexa
