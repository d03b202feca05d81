#pragma once

#include <string>
#include <vector>

namespace vexa {

// A new player's first cup, in the real game through its real pages, with a simulated player at the keys.
struct FirstCup {
    std::vector<int> Places;  // from 1, one for each race; empty when the cup broke off
    int CupPlace = 0;         // from 1; 0 when the cup broke off

    // Plays a cup with each seed from 1 to `seeds`. `hands` names the player's skill, see Hands::Find.
    static std::vector<FirstCup> Play(const std::string& hands, int seeds);
    // The mean place over all races of these cups.
    static double MeanPlaceOf(const std::vector<FirstCup>& cups);
    // The mean place in the cups that were finished; 0 when none was.
    static double MeanCupPlaceOf(const std::vector<FirstCup>& cups);
};

}  // namespace vexa
