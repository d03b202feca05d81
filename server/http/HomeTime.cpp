#include "server/http/HomeTime.h"

#include <cmath>

namespace server {

// `_busy` is how long a home, that is one net address, has kept threads busy. That time fades: after FadeSeconds, a
// third of it still counts.
double HomeTime::BusyAt(double now) const { return _busy * std::exp((_since - now) / FadeSeconds); }

void HomeTime::Spend(double seconds, double now) {
    _busy = BusyAt(now) + seconds;
    _since = now;
}

}  // namespace server
