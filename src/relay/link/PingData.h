#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

namespace vexa::relay {

// What the answers to pings tell of a relay: how far it is, and what its clock shows. The sockets' thread writes it,
// the game reads it.
//
// A latency is the time that a packet takes from this device to the relay, or back, in seconds.
class PingData {
public:
    static inline std::atomic<double> LatencyUpdateSpeed = 0.05;  // the weight of the newest answer

    PingData(double latency, double serverTime);

    // Takes an answer over. `serverTime` is what the relay's clock shows now.
    void Set(double latency, double serverTime);
    // To be called once in each physics step, with its length.
    void AdvanceFixedStep(float step);
    // To be called once in each frame, with its length.
    void EndOfFrame(float frame);

    // The relay's clock.
    double RealServerTime() const;
    // The same clock for physics: each step adds exactly its own length. When this clock is more than five steps off,
    // it leaps to the relay's time, but only once in a few seconds.
    double RealServerTimeFixedTime() const;

    double LatencySeconds() const { return Read(_latency); }  // smoothed
    double LatencyMilliseconds() const { return LatencySeconds() * 1000; }
    double RealLatencySeconds() const { return Read(_lastLatency); }  // of the last answer
    double RealLatencyMilliseconds() const { return RealLatencySeconds() * 1000; }
    double RealLatencySecondsMin() const { return Read(_shortest); }
    double RealLatencySecondsMax() const { return Read(_longest); }
    std::vector<double> LatencyHistory() const { return Read(_history); }

private:
    template <class T>
    T Read(const T& value) const {
        const std::lock_guard lock(_lock);
        return value;
    }
    double ServerTimeNow() const;
    double FixedTimeNow() const;

    mutable std::mutex _lock;

    std::vector<double> _history;  // the latencies of all answers
    double _latency, _lastLatency = 0, _shortest, _longest;

    struct Answer {
        double Latency = 0;
        double ServerTime = 0, Came = 0;  // when the answer came, on the relay's clock and on this device's
    };
    // The answer from which RealServerTime runs on. An answer that was held up on its way would set the clock wrong.
    Answer _trusted;
    // The quickest of the held-up answers that came after `_trusted`. It is trusted when `_trusted` is too old.
    std::optional<Answer> _quickestHeldUp;
    void Trust(Answer answer);

    // The clock for physics.
    double _lastLeap = 0;     // what the relay's clock showed when the clock for physics last leapt to it
    std::int32_t _steps = 0;  // physics steps since that leap
    float _step = 0;          // seconds of a physics step
    bool _mayLeap = true;     // false after a leap, until EndOfFrame allows the next one
    float _sinceAllowed = 0;  // seconds since EndOfFrame last allowed a leap
};

}  // namespace vexa::relay
