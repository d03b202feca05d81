/*
 * Keeps values with their times in a queue and drops the outdated ones whenever one is added or a
 * figure is read, so reading changes the queue too.
 */
#include "debug/online/StatCounter.h"

#include <algorithm>

#include "core/UseEngine.h"

namespace vexa {

void StatCounter::AddValue(double value) {
    ForgetOldValues();
    _values.emplace_back(Time::UnixNow(), value);
    ++TotalCount;
}

// AddValue appends, so the oldest is in front and the loop stops at the first value that is recent
// enough.
void StatCounter::ForgetOldValues() {
    while (!_values.empty() && _values.front().first < Time::UnixNow() - _seconds) _values.pop_front();
}

int StatCounter::Count() {
    ForgetOldValues();
    return static_cast<int>(_values.size());
}

double StatCounter::Sum() {
    ForgetOldValues();
    double sum = 0;
    for (const auto& [when, value] : _values) sum += value;
    return sum;
}

double StatCounter::Average() { return Count() == 0 ? 0 : Sum() / Count(); }
double StatCounter::Min() { return Count() == 0 ? 0 : std::ranges::min_element(_values, {}, &Value::second)->second; }
double StatCounter::Max() { return Count() == 0 ? 0 : std::ranges::max_element(_values, {}, &Value::second)->second; }

}  // namespace vexa
