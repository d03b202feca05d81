#pragma once

#include <cstdint>

namespace engine {

// The only clock of the game. The frame loop moves it on. In a game that somebody plays, it keeps to real time. Tests
// and reports drive it by hand: then the game runs as fast as the machine can.
class Time {
public:
    // How many game seconds this frame lasts. Inside OnFixedStep, how many the physics step lasts.
    static float Delta();
    static float UnscaledDelta();
    static double Now();          // game seconds since the start; inside OnFixedStep that step's own moment
    static double UnscaledNow();  // seconds since the start, whatever SetScale says
    static std::uint64_t FrameCount();

    // Sets how fast game time passes: 1 is the usual speed, and at 0 it stands still.
    static void SetScale(float scale);

    static constexpr float FixedStep = 0.02f;  // seconds of a physics step
    // A frame may have several physics steps, each at a moment of its own. Inside OnFixedStep, this is how many game
    // seconds the step's moment lies before the frame's. Elsewhere it is 0.
    static double StepLag();
    // The picture shows a moment between the last two physics steps: at 0 the moment of the earlier step, at 1 that of
    // the later one.
    static float StepFraction();

    // Seconds since 1970, by this machine's clock. After DriveByHand they begin at `unixStart` instead, and pass with
    // the frames.
    static double UnixNow();
    static void DriveByHand(double unixStart);
    static bool IsDrivenByHand();

private:
    friend class World;
    struct State;  // TimeState.h
    static State state;
};

}  // namespace engine
