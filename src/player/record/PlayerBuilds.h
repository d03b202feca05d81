#pragma once

#include "gamedata/CarPartBuild.h"

namespace vexa {

struct CharacterBuild {
    static void Describe(auto&) {}
};

// The player's cars as set up for racing; the first one is the active one.
struct PlayerBuilds {
    CharacterBuild PlayerCharacter;
    std::vector<std::shared_ptr<CarPartBuild>> PlayerCarBuilds;

    // The active league's default build when the player has none.
    std::shared_ptr<CarPartBuild> ActiveBuild() const;
    CarValues& ActiveCar() const;

    static void Describe(auto& type) {
        type.Field("PlayerCharacter", &PlayerBuilds::PlayerCharacter);
        type.Field("PlayerCarBuilds", &PlayerBuilds::PlayerCarBuilds);
    }
};

}  // namespace vexa
