/*
 * Answers what an owned card or car can do next: its upgrade price, whether it can be upgraded,
 * its trophy rank and its picture. The records hold only ids and counts; the rest is looked up
 * through BaseData in the catalog, or in the tables of Gval and GameConfig. MaxLevel is the limit
 * on which IsMaxed, NeedsCards and CanUpgrade rest.
 */
#include "gamedata/InventoryCardData.h"

#include <algorithm>
#include <cmath>

#include "backend/GameConfig.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/Gval.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {

const CardAssetData* InventoryCardData::BaseData() const {
    // Only a hit is remembered; an unknown id is looked up again on each call. After a hit, a
    // change of Id no longer changes the result.
    if (!_baseData) _baseData = MasterCatalog::FindCard(Id);
    return _baseData;
}

bool InventoryCardData::CanUpgrade() const {
    const CardAssetData* card = BaseData();
    if (!card || IsMaxed()) return false;
    const CardDataCalculator calculator;
    return Amount >= calculator.GetRequiredAmountForNextLevel(StatLevel) &&
           Ask<SignedInPlayer>().CanAfford(std::string(Gval::CURRENCY_SOFT), UpgradePrice());
}

int InventoryCardData::UpgradePrice() const {
    const CardAssetData* card = BaseData();
    if (!card) return 0;
    if (card->Type != CarPartType::Car) return CardDataCalculator().GetUpgradePrice(card->RarityId(), StatLevel);
    const int last = static_cast<int>(Gval::costToLevelUpCar.size()) - 1;
    // The price at level 1 is entry 0. Levels beyond the table pay its last price.
    return Gval::costToLevelUpCar[static_cast<std::size_t>(std::clamp(StatLevel - 1, 0, last))];
}

int InventoryCardData::MaxLevel() const {
    const CardAssetData* card = BaseData();
    // With a limit of 0, an unknown card counts as maxed and needs no cards.
    if (!card) return 0;
    const std::vector<int>& levels = GameConfig::CardStackUpgrade.LevelsPerCardRarity.MaxLevel;
    const auto rarity = static_cast<std::size_t>(card->RarityId());
    // In spite of its name, carMaxLevel limits the level of parts, too.
    return rarity < levels.size() ? std::min(levels[rarity], Gval::carMaxLevel) : 0;
}

bool InventoryCardData::IsMaxed() const { return StatLevel >= MaxLevel(); }

bool InventoryCardData::NeedsCards() const {
    int needed = 0;
    // At level 3 with a limit of 5, this adds the cards for the steps from 3 and from 4.
    for (int level = StatLevel; level < MaxLevel(); ++level)
        needed += CardDataCalculator().GetRequiredAmountForNextLevel(level);
    return Amount < needed;
}

void InventoryCardData::UpdateSpec() { SPEC = CardDataCalculator().CalculateCardSpec(this); }

const CarValues* InventoryCarData::BaseCarValues() const {
    // Asks by Id and not through BaseData, so an entry that was set directly in _baseData doesn't
    // count here.
    return MasterCatalog::CardExists(Id) ? &MasterCatalog::GetCarAssetData(Id) : nullptr;
}

int InventoryCarData::GetRank() const {
    // Finds the first limit above Trophies; the rank is the one before it. With limits 0, 100 and
    // 250, exactly 100 trophies give rank 1. The limits must ascend, and a count below the first
    // still gives rank 0.
    const auto above = std::ranges::upper_bound(Gval::trophyRankLimits, Trophies);
    return std::max(0, static_cast<int>(above - Gval::trophyRankLimits.begin()) - 1);
}

bool InventoryCarData::IsAtMaxRank() const { return GetRank() + 1 == static_cast<int>(Gval::trophyRankLimits.size()); }

int InventoryCarData::GetCurrentRankTrophies() const {
    return Gval::trophyRankLimits[static_cast<std::size_t>(GetRank())];
}

int InventoryCarData::GetNextRankTrophies() const {
    return IsAtMaxRank() ? -1 : Gval::trophyRankLimits[static_cast<std::size_t>(GetRank() + 1)];
}

std::vector<std::string>& InventoryCarData::GetColorIds() {
    // Also drops entries after the third.
    ColorIds.resize(3);  // one for each paint channel
    return ColorIds;
}

Sprite InventoryCarData::Picture() const {
    const std::string skin = SplatMapManager::Instance().GetSplatMap(SplatMapId);
    // The sprite's name says how to paint it: "car-...", the skin, the colours.
    Sprite picture = BaseData()->CardIcon + (skin.empty() ? "" : "/" + skin);
    // An empty id still adds its "+", so that later colours keep their channel: "a", "" and "b"
    // give "+a++b".
    for (const std::string& color : ColorIds) picture += "+" + color;
    return picture;
}

AttributeData InventoryCarData::GetCarAttributes(const InventoryCarData& car, int statLevel) {
    const CarValues* values = car.BaseCarValues();
    if (!values) return {};
    // Any negative level, not just -1, stands for the car's own.
    return CardDataCalculator().CalculateAttributes(*values, statLevel < 0 ? car.StatLevel : statLevel);
}

}  // namespace vexa
