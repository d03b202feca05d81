#pragma once

#include <cstdint>

namespace engine {

// The only clock of the game. It is driven by the frame loop: in real time, or by hand as fast as the
// machine goes.
class Time {
public:
    // Seconds of this frame, or of the physics step inside OnFixedStep; slowed by Scale.
    static float Delta();
    static float UnscaledDelta();
    static double Now();          // game seconds since the start; inside OnFixedStep that step's own moment
    static double UnscaledNow();  // seconds since the start, not slowed by Scale
    static std::uint64_t FrameCount();

    static void SetScale(float scale);

    static constexpr float FixedStep = 0.02f;  // seconds of a physics step
    // Game seconds by which the physics step that runs is behind its frame.
    static double StepLag();
    // How far the drawn moment lies between the last two physics steps, 0..1.
    static float StepFraction();

    // Seconds since 1970, of this machine; follows game time when time is driven by hand.
    static double UnixNow();
    static void DriveByHand(double unixStart);
    static bool IsDrivenByHand();

private:
    friend class World;
    struct State;  // TimeState.h
    static State state;
};

}  // namespace engine
