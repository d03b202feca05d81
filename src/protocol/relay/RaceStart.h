#pragma once

#include <algorithm>
#include <limits>

namespace vexa {

// When an online race begins. All games and the relay reckon it from the same times, which its drivers have told.
class RaceStart {
public:
    static constexpr double LongestWait = 12;  // seconds after the first who was ready
    static constexpr double LightsTake = 3.8;  // until green: the picture turns to the car, three lamps

    // From then on he can start; 0 for who hasn't said so yet.
    void Add(double ready) {
        if (ready <= 0) ready = std::numeric_limits<double>::max();
        _first = std::min(_first, ready);
        _last = std::max(_last, ready);
    }
    // Who keeps the others waiting follows later.
    double Moment() const { return std::min(_last, _first + LongestWait); }
    bool AreAllReady() const { return _last < std::numeric_limits<double>::max(); }

private:
    double _first = std::numeric_limits<double>::max(), _last = 0;
};

}  // namespace vexa
