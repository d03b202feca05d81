#include "engine/base/Time.h"

#include <algorithm>
#include <ctime>

#include "engine/base/TimeState.h"

namespace engine {

// After a long frame, many physics steps are due. They make up for this much time at most. The rest is dropped, and the
// cars move more slowly for a moment. Otherwise a slow machine would have more steps to do in each new frame.
static constexpr double LongestDebt = 0.2;  // seconds

Time::State Time::state;

void Time::State::BeginFrame(float deltaTime) {
    UnscaledDelta = deltaTime;
    Delta = deltaTime * Scale;
    UnscaledNow += static_cast<double>(UnscaledDelta);
    Now += static_cast<double>(Delta);
    ++Frames;
    Debt = std::min(Debt + static_cast<double>(Delta), LongestDebt);
}

bool Time::State::BeginStep() {
    constexpr double step = FixedStep;
    InStep = Debt >= step * 0.9999;  // rounding mustn't put a step off
    if (InStep) {
        Debt -= step;
        StepNow = Now - Debt;
    } else {
        StepFraction = static_cast<float>(std::max(0.0, Debt) / step);
    }
    return InStep;
}

float Time::Delta() { return state.InStep ? FixedStep : state.Delta; }
float Time::UnscaledDelta() { return state.UnscaledDelta; }
double Time::Now() { return state.InStep ? state.StepNow : state.Now; }
double Time::UnscaledNow() { return state.UnscaledNow; }
std::uint64_t Time::FrameCount() { return state.Frames; }
void Time::SetScale(float scale) { state.Scale = scale; }
double Time::StepLag() { return state.InStep ? state.Debt : 0; }
float Time::StepFraction() { return state.StepFraction; }

double Time::UnixNow() {
    if (state.ByHand) return state.UnixStart + state.UnscaledNow;
    // A machine's clock may be set to any year, and std::chrono::system_clock can't count beyond the year 2262.
    std::timespec now{};
    std::timespec_get(&now, TIME_UTC);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

bool Time::IsDrivenByHand() { return state.ByHand; }

void Time::DriveByHand(double unixStart) {
    state.ByHand = true;
    state.UnixStart = unixStart - state.UnscaledNow;
}

}  // namespace engine
