#pragma once

#include <cstdint>

#include "engine/base/Time.h"

namespace engine {

// What the functions of Time read. The frame loop moves it on.
struct Time::State {
    double Now = 0, UnscaledNow = 0;
    double StepNow = 0;  // of the physics step that runs
    float Delta = 0, UnscaledDelta = 0;
    float Scale = 1;
    float StepFraction = 0;  // where the drawn moment lies between the last two physics steps, 0..1
    std::uint64_t Frames = 0;
    bool InStep = false;
    bool ByHand = false;   // unix time follows game time, not the machine's clock
    double UnixStart = 0;  // with ByHand: the unix time when UnscaledNow was 0
    double Debt = 0;       // game time that no physics step has covered yet

    void BeginFrame(float deltaTime);
    // Begins the next physics step, if one is due; false when none is. During a step, Time::Now is the step's own time.
    bool BeginStep();
};

}  // namespace engine
