#include "gamedata/CarPartBuild.h"

#include "backend/GameConfig.h"
#include "gamedata/CardDataCalculator.h"

namespace vexa {

AttributeData CarPartBuild::GetBuildAttributes(double attributeFactor) const {
    if (!Car) return {};
    const auto scaled = [&](int value) { return static_cast<int>(value * attributeFactor); };
    AttributeData values = InventoryCarData::GetCarAttributes(*Car);
    values = {scaled(values.Speed), scaled(values.Acceleration), scaled(values.Handling), scaled(values.Boost)};
    return CardDataCalculator().ClampAttributesToMax(values, GameConfig::BuildGeneral.BuildAttributeMaximum);
}

int CarPartBuild::GetBuildSpecValue() const { return Car ? CardDataCalculator().CalculateBuildSpec(*Car) : 0; }

const CarPartAssetData* CarPartBuild::GetPartData(CarPartType type) const {
    for (const auto& part : Parts)
        if (const CardAssetData* card = part->BaseData(); card && card->Type == type)
            return dynamic_cast<const CarPartAssetData*>(card);
    return nullptr;
}

}  // namespace vexa
