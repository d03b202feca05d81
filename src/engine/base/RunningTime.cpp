#include "engine/base/RunningTime.h"

#include "engine/base/Time.h"

namespace engine {

static double skipped = 0;  // seconds of stalls that Time has left out

double RunningTime::Now() { return Time::UnscaledNow() + skipped; }
void RunningTime::Skip(double seconds) { skipped += seconds; }

}  // namespace engine
