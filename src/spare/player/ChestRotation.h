#pragma once

#include <string>
#include <vector>

#include "player/record/LootChestData.h"

namespace vexa {

// Races bring crates in the order of a list. The lists stand in content/config/chest-cycle.json: one for the tutorial,
// the usual one, one for VIPs and a special one. A pass goes once around a list: it begins with a random crate and ends
// with the one before it. Every second pass goes through the special list.
struct ChestRotation {
    // Begins a pass through the list.
    static void InitializeChestRotation(const std::vector<std::string>& rotationList);
    // Takes the next crate. When the pass isn't a special one, a VIP gets it from the VIPs' list, and anybody else from
    // `usualList`.
    static LootChestData GetNextChestFromRotation(const std::vector<std::string>& usualList);
    // Tells the id of the next crate without taking it. The id comes from the tutorial's list until the player has been
    // through that list, and afterwards from the usual list or the VIPs' list. It never comes from the special list, so
    // in a special pass it is wrong.
    //
    // A list may be too short for the player's place, because he reached that place in a longer one. Then he counts as
    // experienced: this function marks all tutorials as completed, and takes the id from the usual list instead.
    static std::string PeekNextChestIdFromRotation();
    // Takes the next crate of the tutorial's list, from the first to the last. Then a pass through the usual list
    // begins.
    static LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& tutorialList);
};

}  // namespace vexa
