#pragma once

#include "core/Engine.h"
#include "gamedata/CarPartData.h"

namespace vexa {

// Composes a car part from the pause menu. Nothing wears it yet.
class InGameTuneCar : public Component {
public:
    CarPartType inspCarPartType = CarPartType::Engine;
    Ref<Object> Rows;

    CarPartData& GetPartData();

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("inspCarPartType", &InGameTuneCar::inspCarPartType);
        type.Field("Rows", &InGameTuneCar::Rows);
    }

private:
    CarPartData partData;
};

}  // namespace vexa
