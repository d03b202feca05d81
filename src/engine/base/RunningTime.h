#pragma once

namespace engine {

// Seconds since the start as the player's day has them: a stall or a night in standby counts in full, though the frame
// after it is short.
class RunningTime {
public:
    static double Now();
    // Adds the time that the loop left out of its next frame.
    static void Skip(double seconds);
};

}  // namespace engine
