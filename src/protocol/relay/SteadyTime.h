#pragma once

namespace vexa {

// Seconds since 1970 by the wall clock's first reading: later changes of the machine's clock don't count. From any
// thread.
double SteadyTime();

}  // namespace vexa
