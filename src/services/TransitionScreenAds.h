#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// One thing that the game advertises for itself, from content/advertisements/: a car and what is said of it.
struct TransitionScreenAd {
    std::string Car;     // the name of the car's file; taken from that of the advertisement's file
    std::string Slogan;  // a term, to be translated
    // Where the car is photographed: the track, the metres from its start, and how far beside its nose the camera
    // stands.
    std::string Track;
    float Metres = 0;
    float Side = 35;  // degrees

    std::string ProductSprite() const;
    std::string ProductName() const;

    static const std::vector<TransitionScreenAd>& All();
    static const TransitionScreenAd& Random();
    // Advertises a car that the player can't drive yet, while there is one.
    static const TransitionScreenAd& ForPlayer();

    static void Describe(auto& type) {
        type.Field("Slogan", &TransitionScreenAd::Slogan);
        type.Field("Track", &TransitionScreenAd::Track);
        type.Field("Metres", &TransitionScreenAd::Metres);
        type.Field("Side", &TransitionScreenAd::Side);
    }
};

}  // namespace vexa
