#pragma once

namespace vexa {

// Seconds since 1970. The machine's clock is read only once: later changes of it don't count. May be called from any
// thread.
double SteadyTime();

// How fast SteadyTime goes: 1 is the speed of a real clock. Tests set more, by the environment variable SKIDMOOR_PACE.
double SteadyPace();

}  // namespace vexa
