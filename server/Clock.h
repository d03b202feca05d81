#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>

namespace server {

// Seconds since 1970 as the server tells them.
struct Clock {
    // What a test lets pass at once.
    static inline std::atomic<std::int64_t> Skipped = 0;

    static std::int64_t Now() {
        using namespace std::chrono;
        return duration_cast<seconds>(system_clock::now().time_since_epoch()).count() + Skipped;
    }
};

}  // namespace server
