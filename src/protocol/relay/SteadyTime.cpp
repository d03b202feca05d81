#include "protocol/relay/SteadyTime.h"

#include <chrono>

namespace vexa {

double SteadyTime() {
    using std::chrono::duration, std::chrono::steady_clock, std::chrono::system_clock;
    struct Start {
        double Seconds = duration<double>(system_clock::now().time_since_epoch()).count();
        steady_clock::time_point Moment = steady_clock::now();
    };
    static const Start start;
    return start.Seconds + duration<double>(steady_clock::now() - start.Moment).count();
}

}  // namespace vexa
