/*
 * Reckons the present as the system clock's reading at the first call plus what a monotonic clock
 * has counted since, times the pace.
 */
#include "protocol/relay/SteadyTime.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>

namespace vexa {

double SteadyTime() {
    using std::chrono::duration, std::chrono::steady_clock, std::chrono::system_clock;
    struct Start {
        double Seconds = duration<double>(system_clock::now().time_since_epoch()).count();
        steady_clock::time_point Moment = steady_clock::now();
    };
    static const Start start;
    // At pace 4, ten real seconds after the first call give the start plus 40.
    return start.Seconds + duration<double>(steady_clock::now() - start.Moment).count() * SteadyPace();
}

// Tests let the time go faster.
double SteadyPace() {
    static const char* const wanted = std::getenv("SKIDMOOR_PACE");
    // Text that is no number reads as 0 and is raised to 1.
    static const double pace = wanted ? std::clamp(std::atof(wanted), 1.0, 20.0) : 1;
    return pace;
}

}  // namespace vexa
