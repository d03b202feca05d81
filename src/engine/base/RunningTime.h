#pragma once

namespace engine {

// The seconds that have really passed since the game started: those that Time has counted, and those that it has left
// out, such as most of a stall or of a night in standby.
class RunningTime {
public:
    static double Now();
    // Called when Time leaves out some seconds. Adds them to Now().
    static void Skip(double seconds);
};

}  // namespace engine
