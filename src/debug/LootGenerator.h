#pragma once

#include <memory>
#include <string>

#include "gamedata/CarPartData.h"
#include "gamedata/LootTable.h"

namespace vexa {

// A car part as the tiered tables drop it.
class CarPartDrop : public RGMCreatableObject {
public:
    vexa::CarPartType CarPartType;
    vexa::PartQuality PartQuality;
    RarityId Rarity;
    int DropTrueTier;

    CarPartDrop(vexa::CarPartType type, vexa::PartQuality quality, RarityId rarity, int trueTier, double probability)
        : RGMCreatableObject(probability),
          CarPartType(type),
          PartQuality(quality),
          Rarity(rarity),
          DropTrueTier(trueTier) {}
    RGMEntry CreateInstance() const override {
        return std::make_shared<CarPartDrop>(CarPartType, PartQuality, Rarity, DropTrueTier, Probability);
    }
};

// Tables of car parts by rarity and tier, to try how they drop.
class LootGenerator {
public:
    static inline std::shared_ptr<RGMTable> MasterCarPartDropTable;

    // For a player of that tier, from 1 to 5; becomes the master table.
    static void GenerateCarPartTableTESTING(int playerTrueTier);
    // How many parts of each tier (a line each) and quality so many draws give. Throws std::runtime_error without a
    // master table.
    static std::string GenerateCarPartBatchTest(int count);
};

}  // namespace vexa
