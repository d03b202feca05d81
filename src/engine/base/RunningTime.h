#pragma once

namespace engine {

// The seconds that have really passed since the game started. A stall or a night in standby counts in full here, while
// Time leaves out most of it.
class RunningTime {
public:
    static double Now();
    // Called when Time skips some seconds of a stall. Now() counts them all the same.
    static void Skip(double seconds);
};

}  // namespace engine
