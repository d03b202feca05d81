#pragma once

#include <string_view>

namespace vexa {

// How well a simulated player drives, from beginner to expert.
struct Hands {
    std::string_view Name;
    bool Steers = true;
    bool Boosts = false;     // whenever a boost is ready
    float Reaction = 0;      // seconds between seeing and pressing
    float Weave = 0;         // metres to either side of where he means to drive
    float LookAhead = 14;    // metres, and more with the speed
    float Tolerance = 2.5f;  // degrees off his line before he presses a key
    bool Strays = false;     // takes the side road where the road forks
    float Slower = 0;        // share of his time that he loses against the best hands, where a race is only guessed

    // There are "nobody", "beginner", "booster" (a beginner who boosts), "expert" and "explorer" (an expert who looks
    // for other ways); null for any other name.
    static const Hands* Find(std::string_view name);
};

}  // namespace vexa
