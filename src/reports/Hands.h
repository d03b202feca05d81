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
    float LookAhead = 14;    // metres from the car to the point that he steers for; more when he drives faster
    float Tolerance = 2.5f;  // degrees off his line before he presses a key
    bool Strays = false;     // takes the side road where the road forks
    // How much slower than an expert he is, as a share of the race's time. Only used by reports that guess the result
    // of a race without driving it.
    float Slower = 0;

    // There are "nobody", "beginner", "booster" (a beginner who boosts), "expert" and "explorer" (an expert who looks
    // for other ways); null for any other name.
    static const Hands* Find(std::string_view name);
};

}  // namespace vexa
