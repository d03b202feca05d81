#pragma once

namespace vexa {

// Seconds since 1970 by the wall clock's first reading: later changes of the machine's clock don't count. From any
// thread.
double SteadyTime();

// How many times as fast as the world's clock it goes: SKIDMOOR_PACE, for tests in which several processes race.
double SteadyPace();

}  // namespace vexa
