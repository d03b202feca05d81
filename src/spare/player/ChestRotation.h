#pragma once

#include <string>
#include <vector>

#include "player/record/LootChestData.h"

namespace vexa {

// Which crate a race brings, by turns: the lists stand in content/config/chest-cycle.json.
struct ChestRotation {
    static void InitializeChestRotation(const std::vector<std::string>& rotationList);
    static LootChestData GetNextChestFromRotation(const std::vector<std::string>& rotation);
    static std::string PeekNextChestIdFromRotation();
    static LootChestData GetNextTutorialChestFromRotation(const std::vector<std::string>& rotation);
};

}  // namespace vexa
