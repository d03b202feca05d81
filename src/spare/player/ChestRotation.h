#pragma once

#include <string>
#include <vector>

#include "player/record/LootChestData.h"

namespace vexa {

// Races bring crates in the order of a list. The lists stand in content/config/chest-cycle.json: one for the tutorial,
// the usual one, one for VIPs and a special one. The player goes through a list in a pass: once around, from a random
// crate to the one before it. Every second pass goes through the special list.
struct ChestRotation {
    // Begins a pass through the list.
    static void InitializeChestRotation(const std::vector<std::string>& rotationList);
    // Takes the next crate. When the pass isn't a special one, a VIP gets it from the VIPs' list, and anybody else from
    // `usualList`.
    static LootChestData GetNextChestFromRotation(const std::vector<std::string>& usualList);
    // Tells the id of the next crate without taking it. In a special pass the id is wrong, because this function never
    // looks in the special list. It looks in the tutorial's list until the player has been through it, and afterwards
    // in the usual list or the VIPs' list. When the player's next crate would lie beyond the end of the list in which
    // it looks, it marks all tutorials as completed.
    static std::string PeekNextChestIdFromRotation();
    // Takes the next crate of the tutorial's list, from the first to the last. Then a pass through the usual list
    // begins.
    static LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& tutorialList);
};

}  // namespace vexa
