#pragma once

#include <string>
#include <vector>

#include "player/record/LootChestData.h"

namespace vexa {

// Which crate a race brings: the next one of a list. The lists stand in content/config/chest-cycle.json.
struct ChestRotation {
    // Begins a pass through the list.
    static void InitializeChestRotation(const std::vector<std::string>& rotationList);
    // Takes the next crate. After a pass through the usual list comes one through the special list, and so on.
    static LootChestData GetNextChestFromRotation(const std::vector<std::string>& rotation);
    // Takes no crate. But a player who has come beyond the end of his list counts as taught from then on.
    static std::string PeekNextChestIdFromRotation();
    static LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& rotation);
};

}  // namespace vexa
