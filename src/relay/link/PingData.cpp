#include "relay/link/PingData.h"

#include <algorithm>
#include <cmath>

#include "core/values/OrvelDebug.h"
#include "protocol/relay/SteadyTime.h"

namespace vexa::relay {

PingData::PingData(double latency, double serverTime) : _latency(latency), _shortest(latency), _longest(latency) {
    Set(latency, serverTime);
}

void PingData::Set(double latency, double serverTime) {
    constexpr double MostExtraLatency = 0.025;  // seconds more than the quickest answer of all
    constexpr double LongestTrust = 20;         // seconds
    const std::lock_guard lock(_lock);
    _history.push_back(latency);  // never cut, since only one number a second is added
    _shortest = std::min(_shortest, latency);
    _longest = std::max(_longest, latency);
    _lastLatency = latency;
    const double weight = LatencyUpdateSpeed;
    _latency = _latency * (1 - weight) + weight * latency;

    const Answer answer{latency, serverTime, SteadyTime()};  // both times are of this moment
    const bool wasHeldUp = latency > _shortest + MostExtraLatency;
    if (!wasHeldUp) {
        Trust(answer);
        return;
    }
    // An answer that was held up would set the clock wrong, since nobody knows whether the ping was late at the relay
    // or the answer was late here. So it isn't trusted. But on a busy link all answers may be held up. Then the
    // quickest of them is trusted, as soon as the last trusted answer is too old.
    if (!_quickestHeldUp || latency <= _quickestHeldUp->Latency) _quickestHeldUp = answer;
    const bool isTrustedTooOld = answer.Came - _trusted.Came >= LongestTrust;
    if (isTrustedTooOld) Trust(*_quickestHeldUp);
}

void PingData::Trust(Answer answer) {
    _trusted = answer;
    _quickestHeldUp.reset();
}

double PingData::ServerTimeNow() const { return _trusted.ServerTime + SteadyTime() - _trusted.Came; }

// The clock for physics. It counts its own steps, and leaps to the relay's time when it is far off.
double PingData::FixedTimeNow() const { return _lastLeap + static_cast<double>(_step * static_cast<float>(_steps)); }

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
    const double serverTime = std::nearbyint(ServerTimeNow() / length) * length;  // in whole steps
    const bool isFarOff = std::abs(FixedTimeNow() - serverTime) > static_cast<double>(5 * step);
    if (!isFarOff || !_mayLeap) {
        ++_steps;
        return;
    }
    _lastLeap = serverTime;
    _steps = 0;
    _mayLeap = false;
    OrvelDebug::Log("updated RealServerTimeFixedTime as was deviating too much");
}

void PingData::EndOfFrame(float frame) {
    constexpr float SecondsBetweenLeaps = 3;
    const std::lock_guard lock(_lock);
    _sinceAllowed += frame;
    if (_sinceAllowed <= SecondsBetweenLeaps) return;
    _sinceAllowed = 0;
    _mayLeap = true;
}

}  // namespace vexa::relay
