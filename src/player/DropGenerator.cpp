#include "player/DropGenerator.h"

#include <algorithm>
#include <stdexcept>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/SplatMapManager.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const std::string Coins(Gval::CURRENCY_SOFT);
static const std::string Gems(Gval::CURRENCY_HARD);

int DropGenerator::RandomInt(int from, int below) {
    return RandomNumberGenerator::GetIntValue(from, std::max(from, below));
}

void BaseDrop::OnResultHit() {
    RGMObject::OnResultHit();
    if (IsUnique && MyLootTable) MyLootTable->RemoveEntry(*this);
}

static void Add(RGMTable& pool, const std::string& id, CarPartType type) {
    constexpr double EqualWeight = 1;
    constexpr bool IsUnique = true;
    pool.AddEntry(std::make_shared<BaseDrop>(id, type, EqualWeight, IsUnique));
}

static bool IsNeeded(const CardAssetData& card) {
    return !PlayerData::Self || PlayerData::Self->Inventory.NeedsCard(card.Id);
}

void DropGenerator::AddCars(RGMTable& pool, const std::vector<const CarValues*>& cars, RarityId rarity) {
    for (const CarValues* car : cars)
        if (car->RarityId() == rarity && IsNeeded(*car)) Add(pool, car->Id, CarPartType::Car);
}

// True for a card of a league that the player can race in.
static bool IsOfOpenLeague(const CardAssetData& card) {
    const int trophies = PlayerData::Self ? PlayerData::Self->Progression.CareerTrophies : 0;
    return card.League->UnlockTrophyRequirement <= trophies;
}

static std::vector<const CarValues*> CarsOfOpenLeagues() {
    std::vector<const CarValues*> cars;
    std::ranges::copy_if(MasterCatalog::AllCars(), std::back_inserter(cars),
                         [](const CarValues* car) { return IsOfOpenLeague(*car); });
    return cars;
}

static void AddCosmetics(RGMTable& pool, RarityId rarity) {
    for (const ColorAssetData& color : MasterCatalog::CustomizationCatalog().AllColors)
        if (color.RarityId() == rarity && !color.IsFactory) Add(pool, color.Id, CarPartType::Cosmetic);
    if (!Gval::assetBundlesEnabled) return;
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        if (skin.RarityId() == rarity && !skin.IsFactory) Add(pool, id, CarPartType::Cosmetic);
}

static DropCardStack DrawOne(RGMTable& pool, int amount) {
    const RGMResults results = pool.Result();
    if (results.empty()) return {};
    const auto& drop = static_cast<const BaseDrop&>(*results.front());
    return {drop.Id, amount, drop.PartType};
}

RarityId DropGenerator::RarityForProductType(ProductType type) {
    if (type < ProductType::CommonCard || type > ProductType::LegendaryCard)
        throw std::invalid_argument("No rarity type for " + ValueName(type));
    return static_cast<RarityId>(static_cast<int>(type) - static_cast<int>(ProductType::CommonCard));
}

const ChestAssetData* DropGenerator::SimplestChestWith(const CardAssetData& card) {
    const bool isCar = card.Type == CarPartType::Car;
    const auto isIn = [&](const ChestAssetData& chest) {
        if (chest.DropLogic != ChestDropLogic::Simple) return false;
        // Any simple chest can hold cards of a common car: they fill it up to CardsInTotal.
        if (isCar && card.RarityId() == RarityId::Common) return true;
        return std::ranges::any_of(isCar ? chest.Stacks : chest.PartStacks, [&](const Stack& stack) {
            return RarityForProductType(stack.Type) == card.RarityId();
        });
    };
    const auto found = std::ranges::find_if(MasterCatalog::AllChests(), isIn);  // the simplest chests are listed first
    return found == MasterCatalog::AllChests().end() ? nullptr : &*found;
}

std::vector<DropCardStack> DropGenerator::GenerateChestContent(const ChestAssetData& chest) const {
    switch (chest.DropLogic) {
        case ChestDropLogic::Predetermined:
            return chest.PredeterminedCardStacks;
        case ChestDropLogic::RoyaleScalable:
            return DropCardStacksWithRoyaleLogic(chest);
        case ChestDropLogic::Simple:
            break;
        default:  // a Royale chest holds no cards, only the coins that GetCurrencyDrops draws
            throw std::runtime_error("Invalid drop logic Royale");
    }
    if (chest.DropFocus != ChestDropFocus::Cosmetic) return DropCardStacks(chest);
    Stacks cosmetics;  // the last one is for VIP players
    for (const RarityId rarity : {RarityId::Common, RarityId::Rare, RarityId::Epic, RarityId::Rare})
        cosmetics.push_back(GetCosmeticCardStack(rarity, 1));
    cosmetics.back().OnlyForVIP = true;
    return cosmetics;
}

static bool ChanceHits(float chance) {
    return chance * 100 > static_cast<float>(RandomNumberGenerator::GetIntValue(0, 100));
}

// Draws whether the chest holds cards of this type. If it does, adds cards of one car to `stacks`, and returns how
// many. The car is one that `stacks` doesn't hold yet.
int DropGenerator::DropCarCard(const ChestAssetData& chest, ProductType type, Stacks& stacks) const {
    const auto recipe = std::ranges::find(chest.Stacks, type, &Stack::Type);
    if (recipe == chest.Stacks.end() || recipe->MinCards <= 0 || !ChanceHits(recipe->Chance)) return 0;
    const int amount = RandomInt(recipe->MinCards, recipe->MaxCards);  // MaxCards itself is never drawn
    std::vector<const CarValues*> cars;
    for (const CarValues* car : CarsOfOpenLeagues())
        if (car->RarityId() == RarityForProductType(type) && IsNeeded(*car) &&
            std::ranges::find(stacks, car->Id, &vexa::DropCardStack::CardId) == stacks.end())
            cars.push_back(car);
    if (cars.empty()) return 0;
    const int drawn = RandomInt(0, static_cast<int>(cars.size()));
    stacks.push_back({cars[static_cast<std::size_t>(drawn)]->Id, amount});
    return amount;
}

// Draws cards of a part for a league that the player can race in.
void DropGenerator::DropPartCard(const ChestAssetData& chest, Stacks& stacks) const {
    // Each recipe has a chance of its own. They are rolled one after the other, until one hits.
    const auto recipe =
        std::ranges::find_if(chest.PartStacks, [](const Stack& stack) { return ChanceHits(stack.Chance); });
    if (recipe == chest.PartStacks.end()) return;
    std::vector<const CarPartAssetData*> parts;
    for (const CarPartAssetData* part : MasterCatalog::AllParts())
        if (part->RarityId() == RarityForProductType(recipe->Type) && IsOfOpenLeague(*part) && IsNeeded(*part))
            parts.push_back(part);
    if (parts.empty()) return;
    const CarPartAssetData& drawn = *parts[static_cast<std::size_t>(RandomInt(0, static_cast<int>(parts.size())))];
    stacks.push_back({drawn.Id, RandomInt(recipe->MinCards, recipe->MaxCards), drawn.Type});
}

// For DropCardStack: a player who needs no card of the wanted rarity still gets cards.
static constexpr bool OverrideEmptyPools = true;

std::vector<DropCardStack> DropGenerator::DropCardStacks(const ChestAssetData& chest) const {
    Stacks stacks;
    int left = chest.CardsInTotal;
    for (const ProductType type : {ProductType::RareCard, ProductType::EpicCard, ProductType::LegendaryCard})
        left -= DropCarCard(chest, type, stacks);
    DropPartCard(chest, stacks);  // part cards come on top of CardsInTotal
    if (!chest.CosmeticStacks.empty()) {
        const Stack& recipe = chest.CosmeticStacks.front();
        if (recipe.MinCards > 0 && ChanceHits(recipe.Chance)) {
            const int amount = RandomInt(recipe.MinCards, recipe.MaxCards);
            left -= amount;
            stacks.push_back(GetCosmeticCardStack(RarityForProductType(recipe.Type), amount));
        }
    }
    if (left > 0) {
        const vexa::DropCardStack common = DropCardStack(RarityId::Common, left, OverrideEmptyPools);
        if (!common.CardId.empty()) stacks.insert(stacks.begin(), common);
    }
    // One more draw, whose cards only VIP players get.
    const ProductType typeForVIPs = chest.VIPStack.Type;  // the only field of VIPStack that counts
    if (DropCarCard(chest, typeForVIPs, stacks) > 0) stacks.back().OnlyForVIP = true;
    return stacks;
}

DropCardStack DropGenerator::GetCosmeticCardStack(RarityId rarity, int amount) const {
    RGMTable pool;
    AddCosmetics(pool, rarity);
    if (pool.ContentCount() == 0) {
        Log("Cosmetics Drop Table was Null. Rarity was " + ValueName(rarity) + ". Replaced with Common.");
        AddCosmetics(pool, RarityId::Common);
    }
    return DrawOne(pool, amount);
}

DropCardStack DropGenerator::DropCardStack(RarityId rarity, int amount, bool overrideEmptyPools) const {
    RGMTable pool;
    const std::vector<const CarValues*> cars = CarsOfOpenLeagues();
    AddCars(pool, cars, rarity);
    if (pool.ContentCount() > 0 || !overrideEmptyPools) return DrawOne(pool, amount);
    // The player needs no card of this rarity: he gets one of the nearest rarity, rarer ones first. Steps that lead
    // beyond Common or Legendary find no car.
    for (int distance : {1, 2, 3, -1, -2, -3})
        if (pool.ContentCount() == 0) AddCars(pool, cars, static_cast<RarityId>(static_cast<int>(rarity) + distance));
    // He needs no card at all: any will do.
    if (pool.ContentCount() == 0)
        for (const CarValues* car : cars) Add(pool, car->Id, CarPartType::Car);
    return DrawOne(pool, amount);
}

DropCardStack DropGenerator::DropCardStack(const std::string& leagueId, int amount, RarityId rarity) const {
    RGMTable pool;
    if (const auto& cars = MasterCatalog::GetLeague(leagueId).CarsInLeague) AddCars(pool, cars->CarList, rarity);
    // If the player needs no card of this league and rarity, he gets cards of a common car of any league.
    if (pool.ContentCount() == 0) AddCars(pool, MasterCatalog::AllCars(), RarityId::Common);
    return pool.ContentCount() == 0 ? DropCardStack(rarity, amount, OverrideEmptyPools) : DrawOne(pool, amount);
}

RarityId DropGenerator::DropRarity(const std::vector<double>& probabilities) const {
    RGMTable table;
    for (std::size_t i = 0; i < probabilities.size() && i < RarityCount; ++i)
        table.AddEntry(std::make_shared<RGMValue<RarityId>>(static_cast<RarityId>(i), probabilities[i]));
    const RGMResults results = table.Result();
    return results.empty() ? RarityId::Common : static_cast<const RGMValue<RarityId>&>(*results.front()).Value;
}

RewardDataDTO DropGenerator::GetBonusOffersRewardSet() const {
    const std::vector<RewardDataDTO>& rewards = GameConfig::RewardsGeneralConfig.BonusOfferRewards;
    if (rewards.empty()) return {};
    return rewards[static_cast<std::size_t>(RandomInt(0, static_cast<int>(rewards.size())))];
}

std::vector<CurrencyDrop> DropGenerator::GetCurrencyDrops(const ChestAssetData& chest) const {
    switch (chest.DropLogic) {
        case ChestDropLogic::Royale:
            return {{Coins, RandomInt(chest.CoinsMin, chest.CoinsMax)}};
        case ChestDropLogic::Predetermined:
            return {{Coins, RandomInt(chest.CoinsMin, chest.CoinsMax)}, {Gems, chest.GemsAmount}};
        case ChestDropLogic::RoyaleScalable:
            return {{Coins, CalculateChestCardAmountBasedCurrencyDropRange(chest)}};
        case ChestDropLogic::Simple:
            break;
    }
    if (chest.DropFocus == ChestDropFocus::Cosmetic) return {};
    if (chest.Gold == 0) throw std::runtime_error("No gold amount defined in chest data");
    return {{Coins, chest.Gold}};
}

}  // namespace vexa
