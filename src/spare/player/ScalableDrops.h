#pragma once

#include "gamedata/CarValues.h"
#include "player/DropGenerator.h"

namespace vexa {

// A kind of crate, as an entry of a table.
class LootChestTypeDrop : public RGMObject {
public:
    ChestTypes Type;
    LootChestTypeDrop(ChestTypes type, double probability, bool alwaysDrops)
        : RGMObject(probability, NotUnique, alwaysDrops), Type(type) {}

private:
    static constexpr bool NotUnique = false;  // may come several times in a draw
};

// Another way to draw the cards of scalable crates (ChestDropLogic::RoyaleScalable), and further draws that no crate of
// the game needs.
class ScalableDrops : public DropGenerator {
public:
    static constexpr int PLAYER_LEVEL_MINIMUM = 1;
    static constexpr int PLAYER_LEVEL_MAXIMUM = 15;

    using Pool = std::shared_ptr<RGMTable>;
    using Stacks = std::vector<vexa::DropCardStack>;
    // Legendary first, in the order of the lists in ChestAssetData whose names begin with "Scalable".
    using PerRarity = std::array<int, RarityCount>;

    Stacks DropCardStacksScalable(const ChestAssetData& chest) const;
    PerRarity CalculateCardsPerRarity(const ChestAssetData& chest) const;
    PerRarity CalculateStackCountPerRarity(const ChestAssetData& chest, const PerRarity& cards) const;
    Stacks CreateCardStackForRarity(const ChestAssetData& chest, RarityId rarity, int cards, int stacks) const;
    Stacks CheckForAdditionalCosmeticsDrops(const ChestAssetData& chest) const;

    using DropGenerator::DropCardStack;
    // Cards of a car of that league. `GeneralRarityWeights` of the economy say how often each rarity comes.
    vexa::DropCardStack DropCardStack(const std::string& leagueId, int amount) const;
    CurrencyDrop GetCoinDrop(const ChestAssetData& chest) const;
    CurrencyDrop GetGemDrop(const ChestAssetData& chest) const;
    // A car that the player could unlock now. It isn't unlocked here. Null when there is none, or by chance.
    const CarValues* TryToUnlockNewCar() const;

    // Cars of one rarity. With `cardUnlockNeeded`, cars that are still locked are left out, but so far no car is ever
    // locked.
    static Pool CreateCardPool(RarityId rarity, bool cardUnlockNeeded);
    static Pool CreateUnrestrictedCardPool(RarityId rarity) { return CreateCardPool(rarity, false); }
    static Pool CreateCardPool(const RacingLeague& league, RarityId rarity, bool cardUnlockNeeded);
    // Only cars of which the player still needs cards; `respectUnlocks` is like `cardUnlockNeeded`.
    static Pool CreateCarsPool(RarityId rarity, bool respectUnlocks);
    // Returns cars for every type of card: there are no pools of parts.
    static Pool GetCardPartTypePool(CardTypeList, RarityId rarity, bool respectUnlocks) {
        return CreateCarsPool(rarity, respectUnlocks);
    }
    static Pool CreateCosmeticsPool();
    static Pool CreateCosmeticsPoolByRarity(RarityId rarity);

    static bool HitChance(float chance);  // from 0 to 1; even 0 hits once in a hundred times
    // The level, or the nearest one between the limits above.
    static int PlayerLevelCheck(int level);
    // When a player lacks coins, the crate should pay him a share of the missing coins. Returns this share, which
    // depends on his level. Nothing uses it yet.
    static double CalculateCoinDeficitMultiplier(const ChestAssetData& chest, int level);
};

}  // namespace vexa
