#pragma once

#include <algorithm>

#include "core/UseEngine.h"
#include "engine/shapes/Spline.h"

namespace vexa {

// Tells whether a car that another device drives is really racing. A car doesn't race while it stands, crawls or drives
// the wrong way, or when it is put somewhere else. Then other cars can drive through it.
class RacePace {
public:
    // Takes a place that the car's own device has sent, and the time at which the car was there. It mustn't be a place
    // that this device has guessed, because guesses jump when they are corrected. Without a road every car counts as
    // racing.
    void Follow(Vector3 place, double time, const Spline* road);
    // Called when the car is put back on the road.
    void Stop() { _pace = 0; }
    bool IsRacing() const { return _pace > SlowestRacing; }
    float Speed() const { return std::max(_pace, 0.0f); }  // metres a second along the road, smoothed

private:
    static constexpr float SlowestRacing = 15;  // metres a second: beginners race at 27 and more
    static constexpr float PaceAtStart = 70;    // metres a second: so high that a starting car counts as racing

    double _time = 0;           // when the car was at _place
    Vector3 _place;             // the last one that Follow took
    float _at = -1;             // metres along the lap; -1 before the first place
    float _speed = 0;           // metres a second in any direction, between the last two places
    float _pace = PaceAtStart;  // metres a second along the road, smoothed
};

}  // namespace vexa
