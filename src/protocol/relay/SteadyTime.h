#pragma once

namespace vexa {

// Seconds since 1970. The machine's clock is read only once: later changes of it don't count. May be called from any
// thread.
double SteadyTime();

// How many times as fast as real time SteadyTime goes: SKIDMOOR_PACE, for tests in which several processes race.
double SteadyPace();

}  // namespace vexa
