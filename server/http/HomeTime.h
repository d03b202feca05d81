#pragma once

namespace server {

// How long those who share an address have kept a thread busy of late. Who takes more than his share, while others are
// there, waits.
class HomeTime {
public:
    static constexpr double Share = 0.25;  // of the thread's time
    static constexpr double OfLate = 0.2;  // seconds: nobody holds up the others for longer

    void Work(double seconds, double now);
    bool IsGreedy(double now) const { return BusyAt(now) > Share * OfLate; }

private:
    double BusyAt(double now) const;

    double _busy = 0, _since = 0;
};

}  // namespace server
