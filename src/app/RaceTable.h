#pragma once

#include <string>
#include <vector>

namespace vexa {

// Measures races by trials: each kind of driver on each track, and a new player's first cup. The first cup needs the
// whole game, so this can't stand among the reports.
struct RaceTable {
    // How far behind the winner a player ends who never touches a key: percent, in the mean of all tracks.
    static double HandsOffBehind();
    // `--races`: the first cup, the days after it and every track, or only what is named, driven by beginners, by
    // beginners who boost, by experts and by nobody; seeds=N for more or fewer races of each,
    // days=N for longer careers.
    static int Print(const std::vector<std::string>& arguments);
};

}  // namespace vexa
