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

// Coins or gems from a chest. Unlike cards, they aren't drawn from a pool.
class CurrencyDrop : public BaseDrop {
public:
    int Amount = 0;

    CurrencyDrop(std::string id, int amount) : BaseDrop(std::move(id)), Amount(amount) {}
};

// Turns a chest's recipe into cards and coins. It only picks them: the code that opens the chest hands them out.
//
// The cards come in stacks. Each stack is a number of cards of the same car, part, colour or skin. Where the catalog
// has no card that fits, the chest has one stack less.
class DropGenerator {
public:
    // Throws std::runtime_error for a chest that holds only coins (ChestDropLogic::Royale). A scalable one
    // (ChestDropLogic::RoyaleScalable) holds cards, too.
    std::vector<vexa::DropCardStack> GenerateChestContent(const ChestAssetData& chest) const;
    // Throws std::runtime_error for a recipe that lacks its number of coins.
    std::vector<CurrencyDrop> GetCurrencyDrops(const ChestAssetData& chest) const;

    // The number of cards that the shop shows for a scalable chest. It depends on chance: each call may return another
    // number.
    int CalculateLeveledCardsInChest(const ChestAssetData& chest) const;
    // The number of coins in a scalable chest. It depends on chance, too.
    int CalculateChestCardAmountBasedCurrencyDropRange(const ChestAssetData& chest) const;

    // Draws a car of this rarity of which the player still needs cards, and returns `amount` cards of it. If he needs
    // no cards of this rarity, `overrideEmptyPools` decides: when it is true, he gets cards of another rarity, or of
    // any car if he needs none at all. When it is false, the returned card id is empty.
    vexa::DropCardStack DropCardStack(RarityId rarity, int amount, bool overrideEmptyPools) const;
    // Draws a car of this league and rarity of which the player still needs cards, and returns `amount` cards of it. If
    // there is no such car, draws a common car of any league.
    vexa::DropCardStack DropCardStack(const std::string& leagueId, int amount, RarityId rarity) const;
    // Draws a rarity. The first probability is that of Common, the next that of Rare, and so on.
    RarityId DropRarity(const std::vector<double>& probabilities) const;
    // One of the rewards that bonus offers may have, by chance.
    RewardDataDTO GetBonusOffersRewardSet() const;
    // The simplest chest that can hold the card; null when none can.
    static const ChestAssetData* SimplestChestWith(const CardAssetData& card);
    // Throws std::invalid_argument for a product that is no card.
    static RarityId RarityForProductType(ProductType type);

    // The three steps in which the cards of a scalable chest are drawn: how many cards it has of each rarity, how many
    // stacks these form, and how large each stack is.
    using PerRarity = std::array<int, RarityCount>;  // a number for each rarity, from Common to Legendary
    // `expectedUncommons` says how many Rare, Epic and Legendary cards to expect. The rest of the `cards` are common.
    PerRarity CalculateCardAmountsByRarity(const std::vector<double>& expectedUncommons, int cards) const;
    PerRarity CalculateStackAmountsPerRarity(const ChestAssetData& chest, const PerRarity& cards) const;
    std::vector<int> CalculateStackSizes(int cards, int stacks) const;

private:
    using Stacks = std::vector<vexa::DropCardStack>;
    // Returns a random number that is at least `from` and less than `below`, or `from` if there is no such number.
    static int RandomInt(int from, int below);
    // Adds to the pool those of the cars that have this rarity and of which the player still needs cards.
    static void AddCars(RGMTable& pool, const std::vector<const CarValues*>& cars, RarityId rarity);
    Stacks DropCardStacks(const ChestAssetData& chest) const;  // for a chest with ChestDropLogic::Simple
    // Draws whether the chest holds cards of a part, and if so, adds a stack of them to `stacks`.
    void DropPartCard(const ChestAssetData& chest, Stacks& stacks) const;
    // Draws whether the chest holds cards of a car, and if so, adds a stack of them to `stacks`. Returns how many cards
    // were added.
    int DropCarCard(const ChestAssetData& chest, ProductType type, Stacks& stacks) const;
    Stacks DropCardStacksWithRoyaleLogic(const ChestAssetData& chest) const;  // for a scalable chest
    // Spreads `cards` cards of this rarity over `stacks` stacks, and adds these to `content`.
    void CreateCardStacksPerRarity(int cards, int stacks, RarityId rarity, Stacks& content) const;
    // Draws a colour or a skin for cars.
    vexa::DropCardStack GetCosmeticCardStack(RarityId rarity, int amount) const;
};

}  // namespace vexa
