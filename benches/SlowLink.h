#pragma once

#include <memory>

// Stands between players and a relay and makes the way long: each packet takes its time, some longer than others, and
// now and then nothing moves for a moment.
class SlowLink {
public:
    struct Weather {
        double Delay = 0.08, Jitter = 0.02;  // seconds, one way
        double BetweenStalls = 9, LongestStall = 0.3;
    };

    // Listens at any port that is free, and passes on to that one.
    SlowLink(int relayPort, Weather weather);
    ~SlowLink();

    int Port() const;

private:
    struct Inside;
    std::unique_ptr<Inside> _inside;
};
