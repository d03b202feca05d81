#pragma once

#include <deque>
#include <utility>

namespace vexa {

// Counts and adds up the values of the last seconds.
class StatCounter {
public:
    explicit StatCounter(double seconds) : _seconds(seconds) {}

    int TotalCount = 0;  // of all values ever added

    void AddValue(double value);
    double Sum();
    int Count();
    double Average();  // 0 without values
    double CountPerSecond() { return Count() / _seconds; }
    double SumPerSecond() { return Sum() / _seconds; }

private:
    void ForgetOldValues();

    const double _seconds;
    std::deque<std::pair<double, double>> _values;  // when, how much
};

}  // namespace vexa
