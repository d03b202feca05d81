#pragma once

namespace engine {

// The seconds that have really passed since the game started. A stall or a night in standby counts in full here, while
// Time leaves out most of it.
class RunningTime {
public:
    static double Now();
    // Called when Time leaves out some seconds of a stall. Adds them to Now().
    static void Skip(double seconds);
};

}  // namespace engine
