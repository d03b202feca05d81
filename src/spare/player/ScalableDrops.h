#pragma once

#include "gamedata/CarValues.h"
#include "player/DropGenerator.h"

namespace vexa {

// A kind of crate that an RGMTable can draw. One draw may bring the same kind several times.
class LootChestTypeDrop : public RGMObject {
public:
    ChestTypes Type;
    LootChestTypeDrop(ChestTypes type, double probability, bool alwaysDrops) : RGMObject(probability), Type(type) {
        AlwaysDrops = alwaysDrops;
    }
};

// Draws the cards of a scalable crate (ChestDropLogic::RoyaleScalable) by other rules than DropGenerator. The class can
// also draw coins, gems and a new car. The game doesn't use it yet.
class ScalableDrops : public DropGenerator {
public:
    static constexpr int PLAYER_LEVEL_MINIMUM = 1;
    static constexpr int PLAYER_LEVEL_MAXIMUM = 15;

    using Pool = std::shared_ptr<RGMTable>;
    using Stacks = std::vector<vexa::DropCardStack>;
    // A number for each rarity, Legendary first. The lists in ChestAssetData whose names begin with "Scalable" have the
    // same order.
    using PerRarity = std::array<int, RarityCount>;

    Stacks DropCardStacksScalable(const ChestAssetData& chest) const;
    PerRarity CalculateCardsPerRarity(const ChestAssetData& chest) const;
    PerRarity CalculateStackCountPerRarity(const ChestAssetData& chest, const PerRarity& cards) const;
    Stacks CreateCardStackForRarity(const ChestAssetData& chest, RarityId rarity, int cards, int stacks) const;
    Stacks CheckForAdditionalCosmeticsDrops(const ChestAssetData& chest) const;

    using DropGenerator::DropCardStack;  // the functions of that name, which the next one would hide
    // Draws a car of that league, and returns `amount` cards of it. `GeneralRarityWeights` of the economy say how often
    // each rarity comes.
    vexa::DropCardStack DropCardStack(const std::string& leagueId, int amount) const;
    CurrencyDrop GetCoinDrop(const ChestAssetData& chest) const;
    CurrencyDrop GetGemDrop(const ChestAssetData& chest) const;
    // Draws whether the player gets a new car, and which one. Returns null when he gets none. The caller still has to
    // unlock the car.
    const CarValues* TryToUnlockNewCar() const;

    // All cars of one rarity. `cardUnlockNeeded` leaves out locked cars. So far this changes nothing, because the
    // catalog has no locked cars.
    static Pool CreateCardPool(RarityId rarity, bool cardUnlockNeeded);
    static Pool CreateUnrestrictedCardPool(RarityId rarity) { return CreateCardPool(rarity, false); }
    static Pool CreateCardPool(const RacingLeague& league, RarityId rarity, bool cardUnlockNeeded);
    // Only cars of which the player still needs cards. `respectUnlocks` leaves out locked cars, as `cardUnlockNeeded`
    // does in CreateCardPool.
    static Pool CreateCarsPool(RarityId rarity, bool respectUnlocks);
    // Returns cars for every type of card: there are no pools of parts.
    static Pool GetCardPartTypePool(CardTypeList, RarityId rarity, bool respectUnlocks) {
        return CreateCarsPool(rarity, respectUnlocks);
    }
    static Pool CreateCosmeticsPool();
    static Pool CreateCosmeticsPoolByRarity(RarityId rarity);

    // Returns true with this chance, from 0 to 1. Even with a chance of 0, the answer is true once in a hundred times.
    static bool HitChance(float chance);
    // Returns the level, but at least PLAYER_LEVEL_MINIMUM and at most PLAYER_LEVEL_MAXIMUM.
    static int PlayerLevelCheck(int level);
    // When a player lacks coins, the crate should pay him a share of the missing coins. Returns this share, which
    // depends on his level. Nothing uses it yet.
    static double CalculateCoinDeficitMultiplier(const ChestAssetData& chest, int level);
};

}  // namespace vexa
