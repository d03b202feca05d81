#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

enum class ChestTypes { Drop, Free, Premium, Tutorial, League, Bundle };
inline constexpr std::string_view ChestTypesNames[] = {"Drop", "Free", "Premium", "Tutorial", "League", "Bundle"};
constexpr std::span<const std::string_view> NamesOf(ChestTypes) { return ChestTypesNames; }

// How a chest is filled. The game's own chests are Simple or Predetermined.
// - Simple: by stacks of cards, each with its chance.
// - Predetermined: always the same cards.
// - Royale: coins alone.
// - RoyaleScalable: a number of cards, spread over the rarities, and coins.
enum class ChestDropLogic { Royale, Predetermined, RoyaleScalable, Simple };
inline constexpr std::string_view ChestDropLogicNames[] = {"Royale", "Predetermined", "RoyaleScalable", "Simple"};
constexpr std::span<const std::string_view> NamesOf(ChestDropLogic) { return ChestDropLogicNames; }

// Which cards a chest holds: any, those of a league or a type, or colours and skins. League and Type count only in
// src/spare: the game itself takes them for None.
enum class ChestDropFocus { None, League, Type, Cosmetic };
inline constexpr std::string_view ChestDropFocusNames[] = {"None", "League", "Type", "Cosmetic"};
constexpr std::span<const std::string_view> NamesOf(ChestDropFocus) { return ChestDropFocusNames; }

// The leagues on which a chest can focus.
enum class LeagueList { street, rally, touring, drift, offroad };
inline constexpr std::string_view LeagueListNames[] = {"street", "rally", "touring", "drift", "offroad"};
constexpr std::span<const std::string_view> NamesOf(LeagueList) { return LeagueListNames; }

// The types on which a chest can focus.
enum class CardTypeList { Cars, Parts, Engines, Gearboxes, Suspensions, Tires, Boosters };
inline constexpr std::string_view CardTypeListNames[] = {"Cars",        "Parts", "Engines", "Gearboxes",
                                                         "Suspensions", "Tires", "Boosters"};
constexpr std::span<const std::string_view> NamesOf(CardTypeList) { return CardTypeListNames; }

// A part of a recipe: how many cards of one rarity it gives, with what chance.
struct Stack {
    ProductType Type = ProductType::Gems;  // names the rarity, like RareCard
    int MinCards = 0;
    int MaxCards = 0;  // exclusive, unless equal to MinCards
    float Chance = 1;

    static void Describe(auto& type) {
        type.Field("Type", &Stack::Type);
        type.Field("MinCards", &Stack::MinCards);
        type.Field("MaxCards", &Stack::MaxCards);
        type.Field("Chance", &Stack::Chance);
    }
};

// The cards of one kind that a chest gives.
struct DropCardStack {
    std::string CardId;
    int CardAmount = 0;
    CarPartType Type = CarPartType::Car;
    bool OnlyForVIP = false;  // only VIP players get it; not stored

    static void Describe(auto& type) {
        type.Field("CardId", &DropCardStack::CardId);
        type.Field("CardAmount", &DropCardStack::CardAmount);
        type.Field("Type", &DropCardStack::Type);
    }
};

// A chest recipe. `DropLogic` says how the chest is filled, and so which of the groups of fields counts.
struct ChestAssetData {
    std::string Id;
    Sprite Icon;
    ChestTypes ChestType = ChestTypes::Drop;
    ChestDropLogic DropLogic = ChestDropLogic::Royale;
    ChestDropFocus DropFocus = ChestDropFocus::None;
    LeagueList League = LeagueList::street;      // counts only when DropFocus is League
    CardTypeList CardType = CardTypeList::Cars;  // counts only when DropFocus is Type
    bool ChestRespectsCardUnlocks = true;        // only cards of unlocked cars; asked only in src/spare
    int BoxUnlockTime = 10800;                   // seconds until the chest opens
    bool CanOpenWithAd = false;                  // an advertisement opens the chest sooner; asked only in src/spare

    // Simple. Chance decides which of the stacks below drop. When they bring fewer cards than CardsInTotal, the player
    // gets the missing number in cards of one common car.
    int CardsInTotal = 0;               // cards of parts, and the extra cards of VIP players, come on top
    std::vector<Stack> Stacks;          // cards of cars
    std::vector<Stack> CosmeticStacks;  // colours and skins; only the first counts
    std::vector<Stack> PartStacks;      // tried in order until one drops
    Stack VIPStack;                     // only its Type counts: VIP players draw that type from `Stacks` once more
    int Gold = 0;                       // coins

    // Predetermined.
    std::vector<DropCardStack> PredeterminedCardStacks;
    int GemsAmount = 0;

    // Predetermined and Royale.
    int CoinsMin = 0;
    int CoinsMax = 0;  // exclusive, unless equal to CoinsMin

    // RoyaleScalable: its cards.
    int TotalCardsInChest = 0;
    std::vector<double> ExpectedUncommons;  // how many are Rare, Epic, Legendary on average; the rest is Common
    int StacksInChest = 0;                  // the cards are split into so many stacks, each with cards of one car
    std::vector<int> MinimumStackSizePerRarity = {5, 2, 1, 1};  // begins with Common

    // RoyaleScalable: its coins, about as many as an imagined set of cards is worth. These fields describe that set.
    // The shop lists it as the chest's cards, although the fields above decide which cards come.
    int Scalable_BaseCardsInChest = 4;          // cards in that set, before chance and the economy's factors
    std::vector<int> Scalable_RarityFactors;    // with {50, 10, 4}, one card in 50 is Legendary, in 10 Epic, in 4 Rare
    int Scalable_LegendaryDropUnlockLevel = 4;  // the player's level from which on the shop shows Legendary cards
    int Scalable_CoinRoundingAccuracy = 1;      // coins come in multiples of it

    // For `ScalableDrops` in src/spare, another way to draw the cards of RoyaleScalable chests. Lists begin with
    // Legendary.
    int Scalable_StacksInChest = 6;
    std::vector<int> Scalable_MaximumStacksPerRarity = {1, 2, 2, 6};
    std::vector<double> Scalable_ExtraStackChancePerRarity = {0.0, 0.22, 0.36, 1.0};
    // Colours and skins come in stacks of their own, beside the cars. This is the largest number of such stacks.
    int Scalable_CosmeticsMaxStacks = 0;
    double Scalable_CosmeticsDropChance = 0;  // the chance of each stack of colours or skins
    std::vector<double> Scalable_CosmeticsRarityDropChance = {0.02, 0.1, 0.35, 1.1};  // weights
    std::vector<int> Scalable_CosmeticsRarityMinCardAmounts = {1, 1, 2, 3};
    std::vector<int> Scalable_CosmeticsRarityMaxCardAmounts = {1, 2, 4, 6};

    // Nothing in the game uses these three yet. The first two are shares of the coins that a player lacks: a chest
    // should pay him the first share while he is on the first level, and the second share on the last level.
    double Scalable_CoinDeficiencyMultiplierStart = 0.3;
    double Scalable_CoinDeficiencyMultiplierEnd = 0.6;
    double Scalable_CardIncreasePerLevel = 0.3;

    std::string Name() const;
    std::string Description() const;

    static void Describe(auto& type) {
        type.Field("Id", &ChestAssetData::Id);
        type.Field("CardsInTotal", &ChestAssetData::CardsInTotal);
        type.Field("Stacks", &ChestAssetData::Stacks);
        type.Field("CosmeticStacks", &ChestAssetData::CosmeticStacks);
        type.Field("PartStacks", &ChestAssetData::PartStacks);
        type.Field("VIPStack", &ChestAssetData::VIPStack);
        type.Field("Gold", &ChestAssetData::Gold);
        type.Field("ChestType", &ChestAssetData::ChestType);
        type.Field("DropLogic", &ChestAssetData::DropLogic);
        type.Field("DropFocus", &ChestAssetData::DropFocus);
        type.Field("League", &ChestAssetData::League);
        type.Field("CardType", &ChestAssetData::CardType);
        type.Field("ChestRespectsCardUnlocks", &ChestAssetData::ChestRespectsCardUnlocks);
        type.Field("CanOpenWithAd", &ChestAssetData::CanOpenWithAd);
        type.Field("Name", &ChestAssetData::_name);
        type.Field("BoxUnlockTime", &ChestAssetData::BoxUnlockTime);
        type.Field("CoinsMin", &ChestAssetData::CoinsMin);
        type.Field("CoinsMax", &ChestAssetData::CoinsMax);
        type.Field("ExpectedUncommons", &ChestAssetData::ExpectedUncommons);
        type.Field("TotalCardsInChest", &ChestAssetData::TotalCardsInChest);
        type.Field("StacksInChest", &ChestAssetData::StacksInChest);
        type.Field("MinimumStackSizePerRarity", &ChestAssetData::MinimumStackSizePerRarity);
        type.Field("Scalable_CoinDeficiencyMultiplierStart", &ChestAssetData::Scalable_CoinDeficiencyMultiplierStart);
        type.Field("Scalable_CoinDeficiencyMultiplierEnd", &ChestAssetData::Scalable_CoinDeficiencyMultiplierEnd);
        type.Field("Scalable_CoinRoundingAccuracy", &ChestAssetData::Scalable_CoinRoundingAccuracy);
        type.Field("Scalable_RarityFactors", &ChestAssetData::Scalable_RarityFactors);
        type.Field("Scalable_CardIncreasePerLevel", &ChestAssetData::Scalable_CardIncreasePerLevel);
        type.Field("Scalable_LegendaryDropUnlockLevel", &ChestAssetData::Scalable_LegendaryDropUnlockLevel);
        type.Field("Scalable_BaseCardsInChest", &ChestAssetData::Scalable_BaseCardsInChest);
        type.Field("Scalable_StacksInChest", &ChestAssetData::Scalable_StacksInChest);
        type.Field("Scalable_MaximumStacksPerRarity", &ChestAssetData::Scalable_MaximumStacksPerRarity);
        type.Field("Scalable_ExtraStackChancePerRarity", &ChestAssetData::Scalable_ExtraStackChancePerRarity);
        type.Field("Scalable_CosmeticsDropChance", &ChestAssetData::Scalable_CosmeticsDropChance);
        type.Field("Scalable_CosmeticsMaxStacks", &ChestAssetData::Scalable_CosmeticsMaxStacks);
        type.Field("Scalable_CosmeticsRarityDropChance", &ChestAssetData::Scalable_CosmeticsRarityDropChance);
        type.Field("Scalable_CosmeticsRarityMinCardAmounts", &ChestAssetData::Scalable_CosmeticsRarityMinCardAmounts);
        type.Field("Scalable_CosmeticsRarityMaxCardAmounts", &ChestAssetData::Scalable_CosmeticsRarityMaxCardAmounts);
        type.Field("PredeterminedCardStacks", &ChestAssetData::PredeterminedCardStacks);
        type.Field("GemsAmount", &ChestAssetData::GemsAmount);
        type.Field("Icon", &ChestAssetData::Icon);
    }

private:
    std::string _name;
};

}  // namespace vexa
