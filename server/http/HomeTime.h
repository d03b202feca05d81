#pragma once

namespace server {

// How long those who share an address have kept the threads busy of late. Beyond their share they wait.
class HomeTime {
public:
    static constexpr double Share = 0.25;  // of a thread's time
    static constexpr double OfLate = 0.2;  // seconds: nobody holds up the others for longer

    void Spend(double seconds, double now);
    bool IsGreedy(double now, double share = Share) const { return BusyAt(now) > share * OfLate; }

private:
    double BusyAt(double now) const;

    double _busy = 0, _since = 0;
};

}  // namespace server
