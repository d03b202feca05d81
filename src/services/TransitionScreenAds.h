#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// One thing that the game advertises for itself, from content/advertisements/: a car and what is said of it.
struct TransitionScreenAd {
    std::string Car;     // the name of the car's file; the advertisement's file has the same name
    std::string Slogan;  // a term, to be translated
    std::string Track;   // the track on which the car is photographed
    float Metres = 0;    // from the track's start to the car
    float Side = 35;     // degrees around the car to the camera: 0 is straight ahead, 90 beside the car

    std::string ProductSprite() const;
    std::string ProductName() const;

    static const std::vector<TransitionScreenAd>& All();
    static const TransitionScreenAd& Random();
    // Advertises a car that the player can't drive yet, or any car when he can drive all of them.
    static const TransitionScreenAd& ForPlayer();

    static void Describe(auto& type) {
        type.Field("Slogan", &TransitionScreenAd::Slogan);
        type.Field("Track", &TransitionScreenAd::Track);
        type.Field("Metres", &TransitionScreenAd::Metres);
        type.Field("Side", &TransitionScreenAd::Side);
    }
};

}  // namespace vexa
