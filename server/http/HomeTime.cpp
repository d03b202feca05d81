#include "server/http/HomeTime.h"

#include <cmath>

namespace server {

// The seconds for which one address has kept threads busy. The longer ago, the less they count.
double HomeTime::BusyAt(double now) const { return _busy * std::exp((_since - now) / FadeSeconds); }

void HomeTime::Spend(double seconds, double now) {
    _busy = BusyAt(now) + seconds;
    _since = now;
}

}  // namespace server
