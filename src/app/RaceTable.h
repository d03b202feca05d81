#pragma once

#include <string>
#include <vector>

namespace vexa {

// Measures races by trials: each kind of driver on each track, and a new player's first cup. The first cup needs the
// whole game: so this stands in src/app, not in src/reports.
struct RaceTable {
    // How much later than the winner a car finishes when its player never touches a key. In percent of the winner's
    // time, as the mean of all tracks.
    static double HandsOffBehind();
    // `--races`: prints how simulated players fare in the first cup, in careers after it, and on every track. The
    // players are a beginner, a beginner who boosts, and an expert. In careers there is also a player who boosts but
    // upgrades nothing, and on the tracks a car whose keys nobody touches.
    //
    // These arguments are known:
    // - "first-cup", "career" or the id of a track: prints only what is named.
    // - "seeds=N": how many cups, careers or races on a track each player drives.
    // - "days=N": how long a career is.
    // - "each": lists every race of a career.
    static int Print(const std::vector<std::string>& arguments);
};

}  // namespace vexa
