#pragma once

#include "debug/tuning/TuningRow.h"
#include "gamedata/parts/CarPartData.h"

namespace vexa {

// Rows of the pause menu that set the quality, tier and level of one car part. No car takes the part yet.
class InGameTuneCar : public Component {
public:
    CarPartType inspCarPartType = CarPartType::Engine;
    Ref<TuningRow> Manufacturer;  // chooses the part's quality
    Ref<TuningRow> Tier, Level;

    CarPartData& GetPartData();

    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("inspCarPartType", &InGameTuneCar::inspCarPartType);
        type.Field("Manufacturer", &InGameTuneCar::Manufacturer);
        type.Field("Tier", &InGameTuneCar::Tier);
        type.Field("Level", &InGameTuneCar::Level);
    }

private:
    CarPartData _partData;
};

}  // namespace vexa
