#pragma once

#include <string>
#include <vector>

namespace vexa {

// Measures races by trials: each kind of driver on each track, and a new player's first cup. The first cup needs the
// whole game: so this stands in src/app, not in src/reports.
struct RaceTable {
    // How far behind the winner a player ends who never touches a key: percent, in the mean of all tracks.
    static double HandsOffBehind();
    // `--races`: prints how players fare in the first cup, in careers after it and on every track, or only in what the
    // arguments name. The players are beginners, beginners who boost, and experts. Careers also have an idle one, who
    // boosts but upgrades nothing; the tracks also have a car whose keys nobody touches.
    // "seeds=N" sets how many cups, careers or races on a track each of them drives, and "days=N" how long careers are.
    // "each" lists every race of a career.
    static int Print(const std::vector<std::string>& arguments);
};

}  // namespace vexa
