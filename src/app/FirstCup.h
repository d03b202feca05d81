#pragma once

#include <string>
#include <vector>

namespace vexa {

// A new player's first cup, in the real game through its real pages, with a simulated player of a known skill (`hands`)
// at the keys.
struct FirstCup {
    std::vector<int> Places;  // from 1, one for each race that was finished
    int CupPlace = 0;         // from 1; 0 when the cup broke off

    // One cup for each seed.
    static std::vector<FirstCup> Play(const std::string& hands, int seeds);
    // The mean place over all races of these cups.
    static double MeanPlaceOf(const std::vector<FirstCup>& cups);
    static double MeanCupPlaceOf(const std::vector<FirstCup>& cups);
};

}  // namespace vexa
