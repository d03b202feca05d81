#pragma once

#include "backend/Rewards.h"
#include "gamedata/ChestAssetData.h"
#include "gamedata/LootTable.h"

namespace vexa {

struct CardAssetData;
struct CarValues;
struct RacingLeague;

// An entry of a card pool. A unique one leaves the pool when it is drawn, so that the cards of one draw differ.
class BaseDrop : public RGMObject {
public:
    std::string Id;  // card or currency
    CarPartType PartType = CarPartType::Car;

    explicit BaseDrop(std::string id) : Id(std::move(id)) {}
    BaseDrop(std::string id, CarPartType type, double probability, bool isUnique)
        : RGMObject(probability, isUnique), Id(std::move(id)), PartType(type) {}

    void OnResultHit() override;
    std::string Text() const override { return "Drop id: " + Id; }
};

// Coins or gems from a chest: they are in no pool.
class CurrencyDrop : public BaseDrop {
public:
    int Amount = 0;

    CurrencyDrop(std::string id, int amount) : BaseDrop(std::move(id)), Amount(amount) {}
};

// Turns a chest's recipe into cards and coins. It only picks them: the code that opens the chest hands them out. Where
// the catalog has no card that fits, the stack is left out.
class DropGenerator {
public:
    // Throws std::runtime_error for a chest that holds only coins (ChestDropLogic::Royale).
    std::vector<vexa::DropCardStack> GenerateChestContent(const ChestAssetData& chest) const;
    // Throws std::runtime_error for a recipe that lacks its number of coins.
    std::vector<CurrencyDrop> GetCurrencyDrops(const ChestAssetData& chest) const;

    // For scalable chests (ChestDropLogic::RoyaleScalable): how many cards the shop promises, and how many coins come
    // with them. Each call draws anew.
    int CalculateLeveledCardsInChest(const ChestAssetData& chest) const;
    int CalculateChestCardAmountBasedCurrencyDropRange(const ChestAssetData& chest) const;

    // Cards of a car that the player needs. If he needs none of that rarity, `overrideEmptyPools` gives him one of
    // another; otherwise the card id is empty.
    vexa::DropCardStack DropCardStack(RarityId rarity, int amount, bool overrideEmptyPools) const;
    // Cards of a car of that league and rarity that the player needs, or else of a common car of any league.
    vexa::DropCardStack DropCardStack(const std::string& leagueId, int amount, RarityId rarity) const;
    // The probabilities go by rarity, from Common on.
    RarityId DropRarity(const std::vector<double>& probabilities) const;
    // One of the rewards that bonus offers may have, by chance.
    RewardDataDTO GetBonusOffersRewardSet() const;
    // The simplest crate that can hold the card; null when none can.
    static const ChestAssetData* SimplestChestWith(const CardAssetData& card);
    // Throws std::invalid_argument for a product that is no card.
    static RarityId RarityForProductType(ProductType type);

    // The steps in which a scalable chest's cards are drawn. All lists go by rarity, from Common on; only
    // `expectedUncommons` begins with Rare.
    using PerRarity = std::array<int, RarityCount>;
    PerRarity CalculateCardAmountsByRarity(const std::vector<double>& expectedUncommons, int cards) const;
    PerRarity CalculateStackAmountsPerRarity(const ChestAssetData& chest, const PerRarity& cards) const;
    std::vector<int> CalculateStackSizes(int cards, int stacks) const;

private:
    using Stacks = std::vector<vexa::DropCardStack>;
    // A random number from `from` on and below `below`. When there is none, `from`.
    static int RandomInt(int from, int below);
    // Adds those of that rarity that the player needs.
    static void AddCars(RGMTable& pool, const std::vector<const CarValues*>& cars, RarityId rarity);
    Stacks DropCardStacks(const ChestAssetData& chest) const;
    // These add a stack if chance wants it. DropCarCard returns how many cards it has.
    void DropPartCard(const ChestAssetData& chest, Stacks& stacks) const;
    int DropCarCard(const ChestAssetData& chest, ProductType type, Stacks& stacks) const;
    Stacks DropCardStacksWithRoyaleLogic(const ChestAssetData& chest) const;
    void CreateCardStacksPerRarity(int cards, int stacks, RarityId rarity, Stacks& content) const;
    vexa::DropCardStack GetCosmeticCardStack(RarityId rarity, int amount) const;
};

}  // namespace vexa
