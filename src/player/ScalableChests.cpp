// How DropGenerator fills a scalable chest (ChestDropLogic::RoyaleScalable). The game has no scalable chest yet. Such a
// chest holds cards of all rarities, in stacks: a stack is some cards of one car. Three things are drawn in turn: how
// many cards there are of each rarity, how many stacks they form, and how large each stack is.
#include <algorithm>
#include <cmath>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/record/PlayerData.h"

namespace vexa {

// Draws TotalCardsInChest cards. The shop shows another number of cards for the chest: the one that
// CalculateLeveledCardsInChest returns.
std::vector<DropCardStack> DropGenerator::DropCardStacksWithRoyaleLogic(const ChestAssetData& chest) const {
    const PerRarity cards = CalculateCardAmountsByRarity(chest.ExpectedUncommons, chest.TotalCardsInChest);
    const PerRarity stacks = CalculateStackAmountsPerRarity(chest, cards);
    Stacks content;
    for (std::size_t rarity = 0; rarity < RarityCount; ++rarity)
        if (stacks[rarity] > 0)
            CreateCardStacksPerRarity(cards[rarity], stacks[rarity], static_cast<RarityId>(rarity), content);
    return content;
}

DropGenerator::PerRarity DropGenerator::CalculateCardAmountsByRarity(const std::vector<double>& expectedUncommons,
                                                                     int cards) const {
    PerRarity amounts{cards};  // all are common at first
    // `amounts` begins with Common, but `expectedUncommons` begins with Rare.
    for (std::size_t rarity = RarityCount - 1; rarity > 0; --rarity) {
        // Where 1.3 cards are expected, there is one, and by a chance of 0.3 another.
        const double expected = rarity <= expectedUncommons.size() ? expectedUncommons[rarity - 1] : 0;
        const double chance = expected - std::floor(expected);
        const bool hasAnother = chance > 0 && chance >= RandomNumberGenerator::GetDoubleValue(1);
        amounts[rarity] = std::min(static_cast<int>(expected) + hasAnother, amounts[0]);
        amounts[0] -= amounts[rarity];
    }
    return amounts;
}

DropGenerator::PerRarity DropGenerator::CalculateStackAmountsPerRarity(const ChestAssetData& chest,
                                                                       const PerRarity& cards) const {
    PerRarity stacks{};
    const auto fitsOneMore = [&](std::size_t rarity) {
        const int minimum = std::max(1, chest.MinimumStackSizePerRarity.at(rarity));
        return cards[rarity] >= (stacks[rarity] + 1) * minimum;
    };
    // First, each rarity with enough cards gets a stack.
    int left = chest.StacksInChest;
    for (std::size_t rarity = 0; rarity < RarityCount; ++rarity) {
        if (!fitsOneMore(rarity)) continue;
        stacks[rarity] = 1;
        --left;
    }
    // Then each stack that is left goes to a rarity by chance.
    for (; left > 0; --left) {
        std::vector<std::size_t> eligible;
        for (std::size_t rarity = 0; rarity < RarityCount; ++rarity)
            if (fitsOneMore(rarity)) eligible.push_back(rarity);
        if (eligible.empty()) break;
        // The last eligible rarity is the rarest. It gets another stack only when no other rarity is eligible, so that
        // its cards stay together. RandomInt never draws its second number, unless the first is equal to it.
        const int rarest = static_cast<int>(eligible.size()) - 1;
        ++stacks[eligible[static_cast<std::size_t>(RandomInt(0, rarest))]];
    }
    return stacks;
}

void DropGenerator::CreateCardStacksPerRarity(int cards, int stacks, RarityId rarity, Stacks& content) const {
    RGMTable pool;
    AddCars(pool, MasterCatalog::AllCars(), rarity);
    pool.ResultCount = std::min(stacks, pool.ContentCount());
    if (pool.ResultCount == 0) return;
    const RGMResults cars = pool.Result();
    const std::vector<int> sizes = CalculateStackSizes(cards, pool.ResultCount);
    for (std::size_t i = 0; i < cars.size(); ++i)
        content.push_back({static_cast<const BaseDrop&>(*cars[i]).Id, sizes[i], CarPartType::Car});
}

std::vector<int> DropGenerator::CalculateStackSizes(int cards, int stacks) const {
    std::vector<int> sizes;
    int left = cards;
    for (int laterStacks = stacks - 1; laterStacks > 0; --laterStacks) {
        sizes.push_back(RandomInt(1, left - laterStacks));  // leaves at least one card for each later stack
        left -= sizes.back();
    }
    sizes.push_back(left);
    return sizes;
}

int DropGenerator::CalculateLeveledCardsInChest(const ChestAssetData& chest) const {
    const EconomyDTO& economy = GameConfig::Economy;
    const bool isVIP = PlayerData::Self && PlayerData::Self->Profile.IsVIP;
    const double vip = isVIP ? static_cast<double>(economy.VIPChestCardAmountMultiplier) : 1.0;
    const float spread = Gval::chestCardRandomizationMultiplier;
    const double luck = static_cast<double>(engine::Random::Shared().Range(1.0f - spread, 1.0f + spread));
    return static_cast<int>(
        std::ceil(vip * (economy.GeneralChestCardAmountMultiplier * chest.Scalable_BaseCardsInChest) * luck));
}

// Returns the number of coins in the chest. A Premium chest holds as many coins as its cards are worth. In other chests
// the number lies by chance somewhat below or above that.
int DropGenerator::CalculateChestCardAmountBasedCurrencyDropRange(const ChestAssetData& chest) const {
    // First, `value` adds up how many coins the cards are worth. The lists `coinValues` and Scalable_RarityFactors both
    // begin with Legendary. When the factor of a rarity is 50, one card in 50 is of that rarity. All cards that are
    // left are common.
    const auto& coinValues = Gval::coinValueForSingleCardPerRarity;
    const int cards = CalculateLeveledCardsInChest(chest);
    double value = 0;
    double commons = cards;
    for (std::size_t i = 0; i < chest.Scalable_RarityFactors.size() && i < coinValues.size(); ++i) {
        const int factor = chest.Scalable_RarityFactors[i];
        const double ofThisRarity = factor == 0 ? 0 : static_cast<double>(cards) / factor;
        value += ofThisRarity * coinValues[i];
        commons -= ofThisRarity;
    }
    value += std::max(commons, 0.0) * coinValues.back();

    const int step = std::max(1, chest.Scalable_CoinRoundingAccuracy);
    const auto roundedUp = [&](double coins) { return static_cast<int>(std::ceil(coins / step)) * step; };
    if (chest.ChestType == ChestTypes::Premium) return roundedUp(value);
    constexpr double Least = 0.7, Most = 1.5;  // times the value of the cards
    const int coins = engine::Random::Shared().Range(roundedUp(Least * value), roundedUp(Most * value));
    // The drawn number may lie between two multiples of `step`: the nearer one counts.
    return step * static_cast<int>(std::nearbyint(static_cast<float>(coins) / static_cast<float>(step)));
}

}  // namespace vexa
