#pragma once

#include <deque>
#include <utility>

namespace vexa {

// Counts and adds up the values of the last seconds.
class StatCounter {
public:
    explicit StatCounter(double window) : _window(window) {}

    int TotalCount = 0;

    void AddValue(double value);
    double Sum();
    int Count();
    double Average();  // 0 without values
    double CountPerSecond() { return Count() / _window; }
    double SumPerSecond() { return Sum() / _window; }

private:
    void Forget();

    const double _window;
    std::deque<std::pair<double, double>> _values;  // when, how much
};

}  // namespace vexa
