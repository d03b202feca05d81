#pragma once

namespace vexa {

// Limits that the game keeps to and the server checks.
struct Limits {
    static constexpr int NameCharacters = 18;  // of players, teams and tracks
    static constexpr int TeamMembers = 50;
    static constexpr int FewestFriends = 2;     // players in a race among friends
    static constexpr float RaceSeconds = 3600;  // longer times aren't believed
    static constexpr int ShortestRace = 40;     // seconds
    static constexpr int TrophiesOfRace = 55;   // the most that a race pays, and that the server believes
    // Seconds that the start of an online race takes: the camera turns to the car, three lamps light up, then it is
    // green.
    static constexpr double LightsSeconds = 3.8;
    // Seconds until a race of hot laps ends. A lap that is under way at that moment still counts.
    static constexpr float HotLapSeconds = 120;
    // Seconds after a day of hot laps until its places are final: a lap may still be on its way.
    static constexpr int HotLapOnItsWay = 180;
    // Seconds after a car's challenge in which the server still takes points: the last cup may have ended in time.
    static constexpr int ChallengeOnItsWay = 600;
};

}  // namespace vexa
