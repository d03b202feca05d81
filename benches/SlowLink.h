#pragma once

#include <memory>

// A bad connection between players and a relay. Each packet arrives late, some later than others, and now and then
// nothing arrives for a moment.
class SlowLink {
public:
    // All in seconds.
    struct Weather {
        double Delay = 0.08;       // of a packet, one way
        double Jitter = 0.02;      // by which the delay varies, up and down
        double BetweenStalls = 9;  // the mean time from one stall to the next; in a stall, nothing arrives
        double LongestStall = 0.3;
    };

    // Listens at any free port, and passes everything on to the relay at `relayPort`.
    SlowLink(int relayPort, Weather weather);
    ~SlowLink();

    int Port() const;  // for the players

private:
    struct Inside;
    std::unique_ptr<Inside> _inside;
};
