#pragma once

namespace engine {

// Seconds since the start by the player's own clock. A stall or a night in standby counts in full here, while Time
// leaves out most of it.
class RunningTime {
public:
    static double Now();
    // Adds the time that the loop left out of its next frame.
    static void Skip(double seconds);
};

}  // namespace engine
