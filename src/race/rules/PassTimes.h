#pragma once

#include <algorithm>
#include <array>

#include "engine/base/Math.h"

namespace vexa {

// Notes when a car first passed each mark along the race, and so knows how many seconds it is behind another car.
class PassTimes {
public:
    // To be called with where the car is now: metres along the road since the start, and seconds of the race's clock.
    void Reach(float driven, float time) {
        for (; MarkAt(_marks) <= driven; ++_marks)
            TimeOf(_marks) = engine::MapToClamped(MarkAt(_marks), _driven, driven, _time, time);
        _driven = driven;
        _time = time;
    }
    float SecondsBehind(const PassTimes& ahead) const { return _time - ahead.TimeAt(_driven); }

private:
    static constexpr float Stretch = 20;  // metres from one mark to the next
    static constexpr float Grid = 200;    // a car starts at most this many metres behind the line
    // The times of this many marks are kept, which are 10 km of road. That is enough: the longest gap that is shown is
    // 100 seconds, and nobody drives as far in that time.
    static constexpr int Kept = 512;

    static float MarkAt(int index) { return static_cast<float>(index) * Stretch - Grid; }
    float& TimeOf(int index) { return _times[static_cast<std::size_t>(index % Kept)]; }
    float TimeOf(int index) const { return _times[static_cast<std::size_t>(index % Kept)]; }

    // The time at which the car had driven `driven` metres, worked out from the times of the marks before and after
    // that place.
    float TimeAt(float driven) const {
        const int last = _marks - 1, markBefore = static_cast<int>((driven + Grid) / Stretch);
        if (last < 0 || markBefore < 0) return 0;
        if (markBefore >= last) return engine::MapToClamped(driven, MarkAt(last), _driven, TimeOf(last), _time);
        const int from = std::max(markBefore, _marks - Kept);  // older times are forgotten
        return engine::MapToClamped(driven, MarkAt(from), MarkAt(from + 1), TimeOf(from), TimeOf(from + 1));
    }

    std::array<float, Kept> _times{};
    int _marks = 0;  // marks that the car has passed
    float _driven = -Grid, _time = 0;
};

}  // namespace vexa
