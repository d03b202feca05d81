#pragma once

#include "gamedata/CarPartBuild.h"

namespace vexa {

// How the driver himself is set up: there is nothing to choose yet.
struct CharacterBuild {
    static void Describe(auto&) {}
};

// The player's cars as set up for racing; the first one is the active one.
struct PlayerBuilds {
    CharacterBuild PlayerCharacter;
    std::vector<std::shared_ptr<CarPartBuild>> PlayerCarBuilds;

    // The first build in the list. While the list is empty, the default build of the active league.
    std::shared_ptr<CarPartBuild> ActiveBuild() const;
    const CarValues& ActiveCar() const;
    // The player's build for that league; null when he has none yet.
    std::shared_ptr<CarPartBuild> InLeague(const std::string& id) const;

    // The car as the player would race it: with the parts that he has fitted in its league.
    CarPartBuild With(const std::shared_ptr<InventoryCarData>& car) const;
    // The car's power as the player reads it everywhere: with its fitted parts, but without what a challenge lends it.
    int PowerOf(const std::shared_ptr<InventoryCarData>& car) const { return With(car).GetBuildSpecValue(); }
    // What the part adds to the power of the player's car in the part's league, compared with no part in that place.
    int PowerOf(const std::shared_ptr<InventoryPartData>& part) const;

    static void Describe(auto& type) {
        type.Field("PlayerCharacter", &PlayerBuilds::PlayerCharacter);
        type.Field("PlayerCarBuilds", &PlayerBuilds::PlayerCarBuilds);
    }
};

}  // namespace vexa
