/*
 * Adds up the attributes of a car and its fitted parts, and decides which parts may be fitted.
 * Each card's attributes at its own level go into one sum, which is scaled, capped and then rated.
 * FitIfBetter checks league and worth before it calls Fit, which checks neither.
 */
#include "gamedata/CarPartBuild.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "gamedata/CardDataCalculator.h"

namespace vexa {

static AttributeData AttributesOf(const InventoryPartData& part) {
    const CardAssetData* card = part.BaseData();
    return card ? CardDataCalculator().CalculateAttributes(*card, part.StatLevel) : AttributeData();
}

AttributeData CarPartBuild::GetBuildAttributes(double attributeFactor) const {
    if (!Car) return {};
    AttributeData values = InventoryCarData::GetCarAttributes(*Car);
    for (const auto& part : Parts) {
        const AttributeData gain = AttributesOf(*part);
        values = {values.Speed + gain.Speed, values.Acceleration + gain.Acceleration, values.Handling + gain.Handling,
                  values.Boost + gain.Boost};
    }
    // The factor applies to the whole sum, and the fraction is cut off: 57 times 1.1 is 62.7,
    // which gives 62. The cap comes last, so no factor lifts an attribute above
    // BuildAttributeMaximum.
    const auto scaled = [&](int value) { return static_cast<int>(value * attributeFactor); };
    values = {scaled(values.Speed), scaled(values.Acceleration), scaled(values.Handling), scaled(values.Boost)};
    return CardDataCalculator().ClampAttributesToMax(values, GameConfig::BuildGeneral.BuildAttributeMaximum);
}

int CarPartBuild::GetBuildSpecValue() const { return CardDataCalculator().CalculateBuildSpec(GetBuildAttributes()); }

const CarPartAssetData* CarPartBuild::GetPartData(CarPartType type) const {
    for (const auto& part : Parts)
        if (const CardAssetData* card = part->BaseData(); card && card->Type == type)
            return dynamic_cast<const CarPartAssetData*>(card);
    return nullptr;
}

// A build has at most one part of each type. A part that the catalog doesn't know counts as Cosmetic: no real part has
// that type.
static CarPartType SlotOf(const InventoryPartData& part) {
    return part.BaseData() ? part.BaseData()->Type : CarPartType::Cosmetic;
}

void CarPartBuild::Fit(const std::shared_ptr<InventoryPartData>& part) {
    // Parts that the catalog doesn't know share one slot, so a second one pushes out the first.
    std::erase_if(Parts, [&](const auto& fitted) { return SlotOf(*fitted) == SlotOf(*part); });
    Parts.push_back(part);
}

static int Worth(const InventoryPartData& part) {
    const AttributeData values = AttributesOf(part);
    return values.Speed + values.Acceleration + values.Handling + values.Boost;
}

// Leagues are compared as pointers, so both cards must point to the same RacingLeague object.
// Without a car that the catalog knows, no part is allowed, and DropStrangeParts empties the list.
static bool IsAllowed(const InventoryPartData& part, const InventoryCarData* car) {
    return car && car->BaseData() && part.BaseData() && part.BaseData()->League == car->BaseData()->League;
}

void CarPartBuild::FitIfBetter(const std::shared_ptr<InventoryPartData>& part) {
    if (!IsAllowed(*part, Car.get())) return;
    // A tie keeps the fitted part: 40 against 40 changes nothing.
    for (const auto& fitted : Parts)
        if (SlotOf(*fitted) == SlotOf(*part) && Worth(*fitted) >= Worth(*part)) return;
    Fit(part);
}

void CarPartBuild::DropStrangeParts() {
    std::erase_if(Parts, [this](const auto& part) { return !IsAllowed(*part, Car.get()); });
}

}  // namespace vexa
