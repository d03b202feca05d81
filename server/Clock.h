#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <ctime>

namespace server {

// Seconds since 1970 as the server tells them.
struct Clock {
    // 2025: no server of this game is older. An earlier date comes from a clock that was wrong.
    static constexpr std::int64_t Earliest = 1'735'689'600;

    // Seconds that a test has skipped, or that a player skips with --later.
    static inline std::atomic<std::int64_t> Skipped = 0;

    // For tests: the clock shows that moment now and goes on from there.
    static void SetTo(std::int64_t moment) {
        Skipped = 0;
        _ahead = moment - std::time(nullptr);
    }

    static std::int64_t Now() {
        // What made-up people have done is worked out day by day. If the machine's clock were centuries ahead, that
        // would take too long, so its time counts only up to `latest`.
        constexpr std::int64_t latest = 7'258'118'400;  // the end of the year 2199
        return std::clamp<std::int64_t>(std::time(nullptr) + _ahead, 0, latest) + Skipped;
    }

private:
    static inline std::atomic<std::int64_t> _ahead = 0;
};

// Notices when somebody sets the machine's clock. A machine that wakes from sleep looks the same. Any thread may ask.
class ClockWatch {
public:
    // True when the clock was set since the last call.
    bool HasJumped() {
        constexpr std::int64_t shortest = 60;  // seconds: a smaller error does no harm
        const std::int64_t lead = Lead();
        return std::abs(lead - _lead.exchange(lead)) > shortest;
    }

private:
    // The seconds between the clock and another one, which nobody can set.
    static std::int64_t Lead() {
        const auto steady = std::chrono::steady_clock::now().time_since_epoch();
        return Clock::Now() - std::chrono::duration_cast<std::chrono::seconds>(steady).count();
    }

    std::atomic<std::int64_t> _lead = Lead();
};

}  // namespace server
