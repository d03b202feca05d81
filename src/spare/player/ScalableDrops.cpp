/*
 * Draws what a crate contains. DropCardStacksScalable leads the way: it splits the crate's cards
 * among the rarities, decides into how many stacks each share goes, draws a card for each stack
 * from a pool, and may add cosmetics. The arrays passed between these steps have Legendary at
 * index 0, while the values of RarityId begin with Common, so RarityAt must translate an index
 * before it is used as a rarity. The player's level and the cards he still needs come from
 * PlayerData::Self. The functions only return what was drawn, and don't add it to his record.
 */
#include "spare/player/ScalableDrops.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/SplatMapManager.h"
#include "player/record/PlayerData.h"

namespace vexa {

// By rarity, Common first. A Rare car really comes less often than an Epic one.
static constexpr float chanceForChestsToContainNewCars[RarityCount] = {0.5f, 0.05f, 0.25f, 0.01f};

// A draw gives no card twice, and each card is equally likely.
static constexpr bool IsUnique = true;
static constexpr double SameChance = 1;

static double Draw(double from, double to) { return RandomNumberGenerator::GetDoubleValue(from, to); }

// The lists of scalable chests begin with the rarest.
static RarityId RarityAt(std::size_t i) { return static_cast<RarityId>(RarityCount - 1 - static_cast<int>(i)); }

// `cards` is a list of pointers. Each call builds a new table, so a caller may set its ResultCount
// without affecting other draws.
template <class T, class Condition>
static ScalableDrops::Pool PoolOf(const T& cards, CarPartType type, Condition belongs) {
    auto pool = std::make_shared<RGMTable>();
    for (const auto& card : cards)
        if (belongs(*card)) pool->AddEntry(std::make_shared<BaseDrop>(card->Id, type, SameChance, IsUnique));
    return pool;
}

static ScalableDrops::Pool CarPool(const std::vector<const CarValues*>& cars, RarityId rarity, bool needsUnlock) {
    return PoolOf(cars, CarPartType::Car,
                  [=](const CarValues& car) { return car.RarityId() == rarity && (!needsUnlock || car.IsUnlocked()); });
}

ScalableDrops::Pool ScalableDrops::CreateCardPool(RarityId rarity, bool cardUnlockNeeded) {
    return CarPool(MasterCatalog::AllCars(), rarity, cardUnlockNeeded);
}

// A league without a car list gives an empty pool, not an error. CreateCardStackForRarity then
// turns to common cars.
ScalableDrops::Pool ScalableDrops::CreateCardPool(const RacingLeague& league, RarityId rarity, bool cardUnlockNeeded) {
    return CarPool(league.CarsInLeague ? league.CarsInLeague->CarList : std::vector<const CarValues*>(), rarity,
                   cardUnlockNeeded);
}

// Unlike CreateCardPool, leaves out cars of which the player needs no more cards.
ScalableDrops::Pool ScalableDrops::CreateCarsPool(RarityId rarity, bool respectUnlocks) {
    return PoolOf(MasterCatalog::AllCars(), CarPartType::Car, [=](const CarValues& car) {
        return car.RarityId() == rarity && (!respectUnlocks || car.IsUnlocked()) &&
               PlayerData::Self->Inventory.NeedsCard(car.Id);
    });
}

// `belongs` is called with colours and with skins, which are different types. So it must be a
// generic lambda.
static ScalableDrops::Pool CosmeticsPool(auto belongs) {
    std::vector<const ColorAssetData*> colors;
    for (const ColorAssetData& color : MasterCatalog::CustomizationCatalog().AllColors) colors.push_back(&color);
    auto pool = PoolOf(colors, CarPartType::Cosmetic, belongs);
    if (!Gval::assetBundlesEnabled) return pool;
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        if (belongs(skin)) pool->AddEntry(std::make_shared<BaseDrop>(id, CarPartType::Cosmetic, SameChance, IsUnique));
    return pool;
}

ScalableDrops::Pool ScalableDrops::CreateCosmeticsPool() {
    return CosmeticsPool([](const auto&) { return true; });
}

ScalableDrops::Pool ScalableDrops::CreateCosmeticsPoolByRarity(RarityId rarity) {
    return CosmeticsPool([=](const auto& cosmetic) { return cosmetic.RarityId() == rarity; });
}

bool ScalableDrops::HitChance(float chance) {
    const int drawn = engine::Random::Shared().Range(0, 100);  // 0 to 99: even a chance of 0 hits when 0 is drawn
    return chance * 100 >= static_cast<float>(drawn);
}

int ScalableDrops::PlayerLevelCheck(int level) { return std::clamp(level, PLAYER_LEVEL_MINIMUM, PLAYER_LEVEL_MAXIMUM); }

// Goes evenly from the start value at level 1 to the end value at level 15. Level 8 gives 7 / 14 =
// 0.5, which is halfway between them.
double ScalableDrops::CalculateCoinDeficitMultiplier(const ChestAssetData& chest, int level) {
    const double progress = static_cast<double>(PlayerLevelCheck(level) - PLAYER_LEVEL_MINIMUM) /
                            (PLAYER_LEVEL_MAXIMUM - PLAYER_LEVEL_MINIMUM);
    return std::lerp(chest.Scalable_CoinDeficiencyMultiplierStart, chest.Scalable_CoinDeficiencyMultiplierEnd,
                     progress);
}

// The rarer cards are counted first, each rarity by its own factor, and Common gets what is left.
// A rarity without a factor gets no cards.
ScalableDrops::PerRarity ScalableDrops::CalculateCardsPerRarity(const ChestAssetData& chest) const {
    const int all = CalculateLeveledCardsInChest(chest);
    // The level is limited to 15 here, so an unlock level above that keeps Legendary closed for
    // everybody.
    const bool isLegendaryOpen =
        PlayerLevelCheck(PlayerData::Self->Progression.Level) >= chest.Scalable_LegendaryDropUnlockLevel;
    PerRarity cards{};
    int left = all;
    bool mayRoundUp = true;  // once in each chest
    for (std::size_t i = 0; i + 1 < cards.size() && i < chest.Scalable_RarityFactors.size(); ++i) {
        const int factor = chest.Scalable_RarityFactors[i];  // one card in `factor` cards is of this rarity
        if (factor == 0 || (i == 0 && !isLegendaryOpen)) continue;
        const double share = static_cast<double>(all) / factor;
        cards[i] = static_cast<int>(share);
        // The fraction that was cut off is the chance of one more card: 30 cards with a factor of
        // 4 make 7.5, so 7 or 8 cards, equally likely. The rarest come first, and so have the
        // first claim on the crate's only extra card.
        if (Draw(0, 1) <= share - cards[i] && mayRoundUp) {
            ++cards[i];
            mayRoundUp = false;
        }
        left -= cards[i];
    }
    // Small factors can use up more than all cards: with 10 cards, the factors 1 and 2 take 10 and
    // 5. Common then gets none instead of a negative number.
    cards.back() = std::max(left, 0);
    return cards;
}

ScalableDrops::PerRarity ScalableDrops::CalculateStackCountPerRarity(const ChestAssetData& chest,
                                                                     const PerRarity& cards) const {
    PerRarity stacks{};
    // Each rarity that has cards begins with one stack, even if this alone exceeds the number of
    // stacks in the chest. Then `rounds` is negative, and the loop below doesn't run.
    for (std::size_t i = 0; i < cards.size(); ++i) stacks[i] = cards[i] > 0;
    int count = std::accumulate(stacks.begin(), stacks.end(), 0);
    // For each missing stack there is a round, in which every rarity may get one more stack by chance.
    const int rounds = chest.Scalable_StacksInChest - count;
    for (int round = 0; round < rounds; ++round) {
        // One number serves all rarities in this round, so a low one can give several of them a
        // stack at once. A round may also add nothing, so the chest can end with fewer stacks than
        // it allows.
        const double drawn = Draw(0, 1);
        for (std::size_t i = 0; i < stacks.size() && count < chest.Scalable_StacksInChest; ++i) {
            const int withOneMore = stacks[i] + 1;
            // With 3 cards, a second stack is allowed but a third isn't. A rarity without cards
            // stays at 0 stacks.
            if (cards[i] <= withOneMore) continue;  // there must always be more cards than stacks
            if (withOneMore > chest.Scalable_MaximumStacksPerRarity.at(i)) continue;
            if (drawn > chest.Scalable_ExtraStackChancePerRarity.at(i)) continue;
            stacks[i] = withOneMore;
            ++count;
        }
    }
    return stacks;
}

// Splits the cards into stacks. Each gets one card at least, and the last one also gets what remains.
static std::vector<int> SizesOf(int cards, int stacks) {
    std::vector<int> sizes(static_cast<std::size_t>(stacks), 1);
    // For example, 20 cards in 3 stacks leave 17 after the first round of ones. Draws of 0.2 and
    // 0.5 add 3 and 7, and the last stack gets the remaining 7: 4, 8 and 8 cards. There must be at
    // least one stack, and no more stacks than cards.
    int left = cards - stacks;
    for (std::size_t i = 0; i + 1 < sizes.size(); ++i) {
        const int more = static_cast<int>(Draw(0.2, 0.5) * left);
        sizes[i] += more;
        left -= more;
    }
    sizes.back() += left;
    return sizes;
}

static ScalableDrops::Pool PoolFor(const ChestAssetData& chest, RarityId rarity) {
    // A chest that focuses on a league holds only unlocked cars, even when ChestRespectsCardUnlocks is false.
    constexpr bool UnlockedOnly = true;
    switch (chest.DropFocus) {
        case ChestDropFocus::League:
            return ScalableDrops::CreateCardPool(MasterCatalog::GetLeague(ValueName(chest.League)), rarity,
                                                 UnlockedOnly);
        // Holds only cars whose cards the player still needs, unlike the pools for a league and
        // for the default. So it can run empty as his collection grows.
        case ChestDropFocus::Type:
            return ScalableDrops::GetCardPartTypePool(chest.CardType, rarity, chest.ChestRespectsCardUnlocks);
        case ChestDropFocus::Cosmetic:
            return ScalableDrops::CreateCosmeticsPoolByRarity(rarity);
        default:
            return ScalableDrops::CreateCardPool(rarity, chest.ChestRespectsCardUnlocks);
    }
}

ScalableDrops::Stacks ScalableDrops::CreateCardStackForRarity(const ChestAssetData& chest, RarityId rarity, int cards,
                                                              int stacks) const {
    Pool pool = PoolFor(chest, rarity);
    // Instead of an empty pool, the chest draws from the common cars whose cards the player still needs.
    if (pool->ContentCount() == 0) pool = CreateCarsPool(RarityId::Common, chest.ChestRespectsCardUnlocks);
    // No card is drawn twice, so a pool can't fill more stacks than it has entries.
    pool->ResultCount = std::min(stacks, pool->ContentCount());
    RGMResults drawn = pool->Result();
    // The sizes are uneven and go by position, so the order of the cards must be random too.
    engine::Random::Shared().Shuffle(drawn);
    // Made for the wanted number of stacks, not the drawn one, so that the sizes still add up to
    // `cards`.
    const std::vector<int> sizes = SizesOf(cards, stacks);
    Stacks content;
    for (std::size_t i = 0; i < drawn.size(); ++i) {
        // The cast holds because these pools are filled with BaseDrop entries only.
        const auto& card = static_cast<const BaseDrop&>(*drawn[i]);
        content.push_back({card.Id, sizes[i], card.PartType});
    }
    // A small pool may give fewer stacks than were wanted. The cards of the missing stacks go to the first stack.
    for (std::size_t i = drawn.size(); i < sizes.size() && !content.empty(); ++i)
        content.front().CardAmount += sizes[i];
    return content;
}

ScalableDrops::Stacks ScalableDrops::CheckForAdditionalCosmeticsDrops(const ChestAssetData& chest) const {
    Stacks content;
    const std::vector<double>& chances = chest.Scalable_CosmeticsRarityDropChance;
    for (int trial = 0; trial < chest.Scalable_CosmeticsMaxStacks; ++trial) {
        if (Draw(0, 1) > chest.Scalable_CosmeticsDropChance) continue;
        // The chances are weights and needn't add up to 1. With 1, 3, 6 and 10, a draw of 5 out of
        // 20 passes the sums 1 and 4 and stops at 10, which is the third rarity.
        const double drawn = Draw(0, std::accumulate(chances.begin(), chances.end(), 0.0));
        std::size_t i = 0;  // of the drawn rarity
        double sum = chances.at(0);
        while (sum < drawn && i + 1 < chances.size()) sum += chances[++i];
        const int amount = RandomNumberGenerator::GetIntValue(chest.Scalable_CosmeticsRarityMinCardAmounts.at(i),
                                                              chest.Scalable_CosmeticsRarityMaxCardAmounts.at(i));
        // The result has one entry, or none when there are no colours and skins of this rarity.
        for (const RGMEntry& drop : CreateCosmeticsPoolByRarity(RarityAt(i))->Result())
            content.push_back({static_cast<const BaseDrop&>(*drop).Id, amount, CarPartType::Cosmetic});
    }
    return content;
}

ScalableDrops::Stacks ScalableDrops::DropCardStacksScalable(const ChestAssetData& chest) const {
    const PerRarity cards = CalculateCardsPerRarity(chest), stacks = CalculateStackCountPerRarity(chest, cards);
    Stacks content;
    for (std::size_t i = 0; i < stacks.size(); ++i) {
        // SizesOf can't split cards into 0 stacks.
        if (stacks[i] == 0) continue;
        // The type needs its namespace here, because inside the class the plain name means the
        // member functions.
        for (const vexa::DropCardStack& stack : CreateCardStackForRarity(chest, RarityAt(i), cards[i], stacks[i])) {
            // Two rarities can bring the same car when their pools are empty and both draw from
            // the common cars. Its cards then go into one stack.
            const auto same = std::ranges::find(content, stack.CardId, &vexa::DropCardStack::CardId);
            if (same == content.end())
                content.push_back(stack);
            else
                same->CardAmount += stack.CardAmount;
        }
    }
    if (chest.DropFocus == ChestDropFocus::Cosmetic) return content;
    // These are added without merging, so a cosmetic that was drawn in two trials appears twice.
    std::ranges::copy(CheckForAdditionalCosmeticsDrops(chest), std::back_inserter(content));
    return content;
}

DropCardStack ScalableDrops::DropCardStack(const std::string& leagueId, int amount) const {
    const auto& cars = MasterCatalog::GetLeague(leagueId).CarsInLeague;
    RGMTable pool;
    // The weights are looked up by the value of RarityId, so this list begins with Common, unlike
    // the lists of scalable chests.
    if (cars)
        for (const CarValues* car : cars->CarList)
            pool.AddEntry(std::make_shared<BaseDrop>(
                car->Id, CarPartType::Car,
                GameConfig::Economy.GeneralRarityWeights.at(static_cast<std::size_t>(car->RarityId())), IsUnique));
    constexpr bool UnlockedOnly = true;
    // A league without cars is replaced by the unlocked common cars of the whole catalog. If there
    // are none either, the caller gets a default stack without the amount he asked for.
    const RGMResults drawn =
        pool.ContentCount() == 0 ? CreateCardPool(RarityId::Common, UnlockedOnly)->Result() : pool.Result();
    if (drawn.empty()) return {};
    return {static_cast<const BaseDrop&>(*drawn.front()).Id, amount, CarPartType::Car};
}

CurrencyDrop ScalableDrops::GetCoinDrop(const ChestAssetData& chest) const {
    // Any other drop logic leaves this at 0, and the caller still gets a drop, with no coins in
    // it.
    int coins = 0;
    if (chest.DropLogic == ChestDropLogic::Royale || chest.DropLogic == ChestDropLogic::Predetermined)
        coins = RandomNumberGenerator::GetIntValue(chest.CoinsMin, chest.CoinsMax);
    else if (chest.DropLogic == ChestDropLogic::RoyaleScalable)
        coins = CalculateChestCardAmountBasedCurrencyDropRange(chest);
    return {std::string(Gval::CURRENCY_SOFT), coins};
}

CurrencyDrop ScalableDrops::GetGemDrop(const ChestAssetData& chest) const {
    return {std::string(Gval::CURRENCY_HARD), chest.GemsAmount};
}

const CarValues* ScalableDrops::TryToUnlockNewCar() const {
    // Common is tried first, and a later rarity only gets its turn if no earlier one gave a car.
    // While there are common cars to unlock, a Rare one comes with a chance of about 0.5 * 0.05 =
    // 0.025.
    for (int i = 0; i < RarityCount; ++i) {
        if (engine::Random::Shared().Range(0.0f, 1.0f) > chanceForChestsToContainNewCars[i]) continue;
        std::vector<const CarValues*> cars;
        for (const CarValues* car : MasterCatalog::AllCars())
            if (car->RarityId() == static_cast<RarityId>(i) && car->CanBeUnlocked()) cars.push_back(car);
        engine::Random::Shared().Shuffle(cars);
        // A hit without a car to unlock isn't the end: the next rarity gets its own draw.
        if (!cars.empty()) return cars.front();
    }
    return nullptr;
}

}  // namespace vexa
