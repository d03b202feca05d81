#pragma once

#include <string>
#include <vector>

namespace vexa {

// A new player's first cup, in the real game through its real pages, with known hands at the keys.
struct FirstCup {
    std::vector<int> Places;  // one for each race; none when the cup broke off
    int CupPlace = 0;

    // One cup for each seed.
    static std::vector<FirstCup> Play(const std::string& hands, int seeds);
    // The mean place over all races of these cups.
    static double MeanPlaceOf(const std::vector<FirstCup>& cups);
    static double MeanCupPlaceOf(const std::vector<FirstCup>& cups);
};

}  // namespace vexa
