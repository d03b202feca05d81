#include "debug/online/StatCounter.h"

#include "core/UseEngine.h"

namespace vexa {

void StatCounter::AddValue(double value) {
    Forget();
    _values.emplace_back(Time::UnixNow(), value);
    ++TotalCount;
}

void StatCounter::Forget() {
    while (!_values.empty() && _values.front().first < Time::UnixNow() - _window) _values.pop_front();
}

int StatCounter::Count() {
    Forget();
    return static_cast<int>(_values.size());
}

double StatCounter::Sum() {
    Forget();
    double sum = 0;
    for (const auto& [when, value] : _values) sum += value;
    return sum;
}

double StatCounter::Average() { return Count() == 0 ? 0 : Sum() / Count(); }

}  // namespace vexa
