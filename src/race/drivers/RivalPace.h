#pragma once

#include <string>
#include <vector>

#include "engine/base/Curve.h"

namespace vexa {

// How fast a career's rivals drive, in units of what their cars do as they leave the factory. What the player has
// fitted changes nothing, so that he feels it at once; his trophies and his results follow.
struct RivalPace {
    struct Correction {
        std::string Car;
        float Pace = 1;
        static void Describe(auto& type) {
            type.Field("Car", &Correction::Car);
            type.Field("Pace", &Correction::Pace);
        }
    };

    engine::Curve ByCareer;         // over the trophies of the career
    engine::Curve ByStrength;       // times this, over the strength that the trophies of the player's car ask for
    float ByResults = 0;            // times the difficulty, to this power
    std::vector<Correction> ByCar;  // times this, where the player's car is one of them

    static float Of(int careerTrophies, int carTrophies, float difficulty, const std::string& car = "");

    static void Describe(auto& type) {
        type.Field("ByCareer", &RivalPace::ByCareer);
        type.Field("ByStrength", &RivalPace::ByStrength);
        type.Field("ByResults", &RivalPace::ByResults);
        type.Field("ByCar", &RivalPace::ByCar);
    }
};

}  // namespace vexa
