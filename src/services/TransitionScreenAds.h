#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// One thing that the game advertises for itself: a car and what is said of it.
struct TransitionScreenAd {
    std::string Car;     // id in the catalog
    std::string Slogan;  // term

    std::string ProductSprite() const;
    std::string ProductName() const;

    static const std::vector<TransitionScreenAd>& All();
    static const TransitionScreenAd& Random();

    static void Describe(auto& type) {
        type.Field("Car", &TransitionScreenAd::Car);
        type.Field("Slogan", &TransitionScreenAd::Slogan);
    }
};

}  // namespace vexa
