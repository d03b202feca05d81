#pragma once

namespace vexa {

// Seconds since 1970. The machine's clock is read only once: later changes of it don't count. May be called from any
// thread.
double SteadyTime();

// How many times as fast as real time SteadyTime goes. It is 1, unless the environment variable SKIDMOOR_PACE sets
// more. Tests in which several processes race do so.
double SteadyPace();

}  // namespace vexa
