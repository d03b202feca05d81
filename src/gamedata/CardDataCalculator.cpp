#include "gamedata/CardDataCalculator.h"

#include <algorithm>
#include <cmath>

#include "backend/GameConfig.h"
#include "core/values/Gval.h"

namespace vexa {

int CardDataCalculator::CalculateAttributeValue(int baseValue, int targetLevel) const {
    const float growth = std::pow(1.0f + Gval::carAttributeIncreasePerLevel, static_cast<float>(targetLevel - 1));
    return static_cast<int>(std::nearbyint(growth * static_cast<float>(baseValue)));
}

AttributeData CardDataCalculator::CalculateAttributes(const CardAssetData& card, int level) const {
    return {CalculateAttributeValue(card.Speed, level), CalculateAttributeValue(card.Acceleration, level),
            CalculateAttributeValue(card.Handling, level), CalculateAttributeValue(card.Boost, level)};
}

static int SumOf(const AttributeData& values) {
    return values.Speed + values.Acceleration + values.Handling + values.Boost;
}

// The power rating for a sum of attributes. It grows evenly from SPECBaseValue, where `sum` is 0, to SPECBaseValue +
// SPECDistributedValue, where `sum` is `maximum`.
static int Spec(int sum, int maximum) {
    const BuildGeneralDTO& config = GameConfig::BuildGeneral;
    const double share = maximum > 0 ? static_cast<double>(sum) / maximum : 0;
    return config.SPECBaseValue + static_cast<int>(std::ceil(share * config.SPECDistributedValue));
}

int CardDataCalculator::CalculateCardSpec(const InventoryCardData* card) const {
    const auto* car = dynamic_cast<const InventoryCarData*>(card);
    const CarValues* values = car ? car->BaseCarValues() : nullptr;
    const int sum = values ? SumOf(CalculateAttributes(*values, car->StatLevel)) : 0;  // a part has the lowest rating
    const int highestSum = GameConfig::BuildGeneral.CardAttributeAbsoluteMaximum;  // of all four attributes together
    return ClampSpec(Spec(sum, highestSum));
}

int CardDataCalculator::ClampSpec(int spec) const {
    return std::min(spec, GameConfig::BuildGeneral.SPECBaseValue + GameConfig::BuildGeneral.SPECDistributedValue);
}

int CardDataCalculator::CalculateBuildSpec(const AttributeData& build) const {
    constexpr int Attributes = 4;
    const int highestSum = Attributes * GameConfig::BuildGeneral.BuildAttributeMaximum;
    return ClampSpec(Spec(SumOf(build), highestSum));
}

AttributeData CardDataCalculator::ClampAttributesToMax(AttributeData values, int max) const {
    return {std::min(values.Speed, max), std::min(values.Acceleration, max), std::min(values.Handling, max),
            std::min(values.Boost, max)};
}

// In spite of its name, the list `cardsToLevelUpCar` holds for parts, too.
int CardDataCalculator::GetRequiredAmountForNextLevel(int currentLevel) const {
    const int last = static_cast<int>(Gval::cardsToLevelUpCar.size()) - 1;
    return Gval::cardsToLevelUpCar[static_cast<std::size_t>(std::clamp(currentLevel - 1, 0, last))];
}

int CardDataCalculator::GetUpgradePrice(RarityId rarity, int currentLevel) const {
    const CardStackRequirementDTO& coins = GameConfig::CardStackUpgrade.CoinsRequiredToUpgrade;
    const std::vector<int>* const prices[] = {&coins.Common, &coins.Rare, &coins.Epic, &coins.Legendary};
    const auto index = static_cast<std::size_t>(rarity);
    if (index >= std::size(prices) || prices[index]->empty()) return 0;
    // Entry L is the price of the step from level L to the next. Entry 0 is never needed, as a new card has level 1.
    const int last = static_cast<int>(prices[index]->size()) - 1;
    return (*prices[index])[static_cast<std::size_t>(std::clamp(currentLevel, 0, last))];
}

}  // namespace vexa
