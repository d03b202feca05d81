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
    // Average, Min and Max are 0 without values.
    double Average();
    double Min();
    double Max();
    double CountPerSecond() { return Count() / _seconds; }
    double SumPerSecond() { return Sum() / _seconds; }

private:
    using Value = std::pair<double, double>;  // when, how much

    void ForgetOldValues();

    const double _seconds;
    std::deque<Value> _values;
};

}  // namespace vexa
