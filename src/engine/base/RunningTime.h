#pragma once

namespace engine {

// The seconds that have really passed since the game started. A stall or a night in standby counts in full here, while
// Time leaves out most of it.
class RunningTime {
public:
    static double Now();
    // Called after a stall: adds the seconds that the loop leaves out of the next frame.
    static void Skip(double seconds);
};

}  // namespace engine
