#include "store/RoyaleContent.h"

#include <cmath>

#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/record/PlayerData.h"

namespace vexa {

static ChestContentRow Row(RarityId rarity, int from, int to) {
    return {MasterCatalog::GetRarity(rarity).CardIconMystery,
            from == to ? std::to_string(from) : std::to_string(from) + " - " + std::to_string(to)};
}

static ChestContentRow Coins(int from, int to) {
    return {MasterCatalog::SpriteCatalog().GetCurrencyIconSprite(std::string(Gval::CURRENCY_SOFT)),
            from == to ? ToMoneyFormat(from) : ToMoneyFormat(from) + " - " + ToMoneyFormat(to)};
}

// The rows of a scalable crate. Its factors begin with that of the rarity Legendary; Common has none. The factor 4
// means that every fourth card is of that rarity.
static std::vector<ChestContentRow> ScalableContentOf(const ChestAssetData& chest) {
    std::vector<ChestContentRow> rows;
    const int cards = DropGenerator().CalculateLeveledCardsInChest(chest);
    const int factors = static_cast<int>(chest.Scalable_RarityFactors.size());
    constexpr int legendary = 0;
    for (int i = factors - 1; i >= legendary; --i) {
        if (i == legendary && PlayerData::Self->Progression.Level < chest.Scalable_LegendaryDropUnlockLevel) break;
        const int factor = chest.Scalable_RarityFactors[static_cast<std::size_t>(i)];
        if (factor <= 0) continue;
        const double amount = static_cast<double>(cards) / factor;
        const auto rarity = static_cast<RarityId>(static_cast<int>(RarityCount) - 1 - i);
        rows.push_back(Row(rarity, static_cast<int>(std::floor(amount)), static_cast<int>(std::ceil(amount))));
    }
    const int coins = DropGenerator().CalculateChestCardAmountBasedCurrencyDropRange(chest);
    if (coins > 0) rows.push_back(Coins(coins, coins));
    return rows;
}

// The record of a Royale crate names the amounts. For a scalable crate they are worked out. The game has no crate of
// either kind yet.
std::vector<ChestContentRow> RoyaleContentOf(const ChestAssetData& chest) {
    if (chest.DropLogic == ChestDropLogic::RoyaleScalable) return ScalableContentOf(chest);
    std::vector<ChestContentRow> rows;
    // ExpectedUncommons begins with the rarity above common. Common cards fill the crate up, and have no row.
    // The amounts are averages: 8.3 is shown as "8 - 9", and so is 8.
    for (std::size_t i = 0; i < chest.ExpectedUncommons.size(); ++i) {
        const int amount = static_cast<int>(chest.ExpectedUncommons[i]);
        if (chest.ExpectedUncommons[i] > 0) rows.push_back(Row(static_cast<RarityId>(i + 1), amount, amount + 1));
    }
    if (chest.CoinsMin > 0) rows.push_back(Coins(chest.CoinsMin, chest.CoinsMax));
    return rows;
}

int CardsInRoyale(const ChestAssetData& chest) {
    return chest.DropLogic == ChestDropLogic::Royale ? chest.TotalCardsInChest
                                                     : DropGenerator().CalculateLeveledCardsInChest(chest);
}

}  // namespace vexa
