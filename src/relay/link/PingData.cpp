#include "relay/link/PingData.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/values/OrvelDebug.h"
#include "protocol/relay/SteadyTime.h"

namespace vexa::relay {

static constexpr float SecondsBetweenLeaps = 3;    // at least; a leap sets FixedTimeNow to the relay's time
static constexpr double MostExtraLatency = 0.025;  // seconds more than the quickest answer; slower ones were held up
static constexpr double LongestTrust = 20;         // seconds: then the quickest answer since counts, however slow

PingData::PingData(double latency, double serverTime) : _latency(latency), _shortest(latency), _longest(latency) {
    Set(latency, serverTime);
}

void PingData::Set(double latency, double serverTime) {
    const std::lock_guard lock(_lock);
    _shortest = std::min(_shortest, latency);
    _longest = std::max(_longest, latency);
    _lastLatency = latency;
    _history.push_back(latency);
    const double weight = LatencyUpdateSpeed;
    _latency = _latency * (1 - weight) + weight * latency;
    // An answer that was held up on one half of its way would set the clock wrong. On a link that is always busy, the
    // quickest of many answers counts.
    const Answer answer{latency, serverTime, SteadyTime()};
    if (!_best || latency <= _best->Latency) _best = answer;
    const bool wasHeldUp = latency > _shortest + MostExtraLatency;
    if (wasHeldUp && answer.Came - _trusted.Came < LongestTrust) return;
    _trusted = *std::exchange(_best, {});
}

double PingData::ServerTimeNow() const { return _trusted.ServerTime + SteadyTime() - _trusted.Came; }
double PingData::FixedTimeNow() const {
    return _fixedBase + static_cast<double>(_step * static_cast<float>(_fixedFrames));
}
double PingData::RealServerTime() const {
    const std::lock_guard lock(_lock);
    return ServerTimeNow();
}
double PingData::RealServerTimeFixedTime() const {
    const std::lock_guard lock(_lock);
    return FixedTimeNow();
}

void PingData::AdvanceFixedStep(float step) {
    const std::lock_guard lock(_lock);
    _step = step;
    const double length = static_cast<double>(step);
    const double nearest = std::nearbyint(ServerTimeNow() / length) * length;  // the relay's time in whole steps
    if (_mayLeap && std::abs(FixedTimeNow() - nearest) > static_cast<double>(5 * step)) {
        _mayLeap = false;
        _fixedBase = nearest;
        _fixedFrames = 0;
        OrvelDebug::Log("updated RealServerTimeFixedTime as was deviating too much");
        return;
    }
    ++_fixedFrames;
}

void PingData::EndOfFrame(float frame) {
    const std::lock_guard lock(_lock);
    _sinceAllowed += frame;
    if (_sinceAllowed <= SecondsBetweenLeaps) return;
    _sinceAllowed = 0;
    _mayLeap = true;
}

}  // namespace vexa::relay
