#pragma once

namespace server {

// The time for which one home, that is one net address, has lately kept threads busy. A home that has taken more than
// its share must wait.
class HomeTime {
public:
    static constexpr double Share = 0.25;       // of a thread's time
    static constexpr double FadeSeconds = 0.2;  // after which a third of the spent time still counts

    void Spend(double seconds, double now);
    // True when the home has lately taken more than `share` of a thread's time.
    bool IsGreedy(double now, double share = Share) const {
        const double limit = share * FadeSeconds;  // what BusyAt gives for a home that always takes just its share
        return BusyAt(now) > limit;
    }

private:
    // The seconds for which the home has kept threads busy. The longer ago they were spent, the less they count.
    double BusyAt(double now) const;

    double _busy = 0;   // seconds, as they counted at `_since`
    double _since = 0;  // when the home last kept threads busy
};

}  // namespace server
