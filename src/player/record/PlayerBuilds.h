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
    // Power rating of one of the player's cars as he would race it: with the parts that he has fitted in its league. A
    // car that can't be driven yet has but its own.
    int PowerOf(const std::shared_ptr<InventoryCarData>& car) const;

    static void Describe(auto& type) {
        type.Field("PlayerCharacter", &PlayerBuilds::PlayerCharacter);
        type.Field("PlayerCarBuilds", &PlayerBuilds::PlayerCarBuilds);
    }
};

}  // namespace vexa
