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
    // Takes the next crate: from the special list in every second pass, otherwise from `usualList`, or from the VIPs'.
    static LootChestData GetNextChestFromRotation(const std::vector<std::string>& usualList);
    // Tells the next crate without taking it, as if the pass weren't a special one. Beyond the end of the player's list
    // it also marks all tutorials as completed: by then he knows the game.
    static std::string PeekNextChestIdFromRotation();
    // Takes the next crate of the tutorial's list; after the last one the usual list begins.
    static LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& tutorialList);
};

}  // namespace vexa
