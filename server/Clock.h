#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <ctime>

namespace server {

// Seconds since 1970 as the server tells them.
struct Clock {
    // Seconds that a test has skipped, or that a player skips with --later.
    static inline std::atomic<std::int64_t> Skipped = 0;

    // For tests: the clock shows that moment now and goes on from there.
    static void SetTo(std::int64_t moment) {
        Skipped = 0;
        _ahead = moment - std::time(nullptr);
    }

    static std::int64_t Now() {
        // What made-up people have done is worked out day by day. If the machine's clock were centuries ahead, that
        // would take too long, so its time counts only up to `end`.
        constexpr std::int64_t end = 7'258'118'400;  // of the year 2199
        return std::clamp<std::int64_t>(std::time(nullptr) + _ahead, 0, end) + Skipped;
    }

private:
    static inline std::atomic<std::int64_t> _ahead = 0;
};

}  // namespace server
