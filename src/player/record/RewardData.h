/*
 * Plain data that gathers a league's rewards: unlocks, money and chests.
 */
#pragma once

#include <optional>

#include "player/record/Wallet.h"

namespace vexa {

enum class ThemeInfo { Desert, Winter, Moon };

struct UnlockData {
    std::vector<BaseCar> NewCars;
    std::vector<ThemeInfo> NewThemes;
    // Empty when no quality is unlocked, which a plain int couldn't tell from 0.
    std::optional<int> NewQuality;
};

// What a league hands out together.
struct RewardData {
    std::string LeagueName;
    UnlockData Unlocks;
    std::vector<Currency> Currencies;
    std::vector<LootChestData> LootBoxes;

    RewardData() = default;
    explicit RewardData(std::vector<Currency> currencies) : Currencies(std::move(currencies)) {}
};

}  // namespace vexa
