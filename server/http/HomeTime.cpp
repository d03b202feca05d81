#include "server/http/HomeTime.h"

#include <cmath>

namespace server {

// Time counts less and less after it was spent: a third of it is left after `OfLate` seconds.
double HomeTime::BusyAt(double now) const { return _busy * std::exp((_since - now) / OfLate); }

void HomeTime::Spend(double seconds, double now) {
    _busy = BusyAt(now) + seconds;
    _since = now;
}

}  // namespace server
