#pragma once

namespace vexa {

// What the game promises and the server sees to.
struct Limits {
    static constexpr int TeamMembers = 50;
    static constexpr float HotLapSeconds = 120;
    // Seconds after a day of hot laps until its places are final: a lap may still be on its way.
    static constexpr int HotLapOnItsWay = 180;
};

}  // namespace vexa
