#pragma once

#include <string>
#include <vector>

#include "player/record/LootChestData.h"

namespace vexa {

// Which crate a race brings: the next one of a list. The lists stand in content/config/chest-cycle.json: one for the
// tutorial, the usual one, one for VIPs and a special one.
struct ChestRotation {
    // Begins a pass through the list.
    static void InitializeChestRotation(const std::vector<std::string>& rotationList);
    // Takes the next crate. Every second pass goes through the special list, the others through `usualList`, or through
    // the VIPs' list for a VIP.
    static LootChestData GetNextChestFromRotation(const std::vector<std::string>& usualList);
    // Tells the next crate without taking it, as if the pass weren't a special one. When the pass has come further than
    // the player's list is long, this also marks all tutorials as completed: such a player knows the game.
    static std::string PeekNextChestIdFromRotation();
    // Takes the next crate of the tutorial's list; after the last one the usual list begins.
    static LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& tutorialList);
};

}  // namespace vexa
