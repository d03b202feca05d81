#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

enum class PartQuality { Rust, Iron, Steel, Chrome, Titanium, Carbon };

// A car part of the tiered model: its value grows with quality, tier and level.
struct CarPartData {
    vexa::CarPartType CarPartType = vexa::CarPartType::Engine;
    vexa::PartQuality PartQuality = vexa::PartQuality::Rust;
    RarityId Rarity = RarityId::Common;
    int ItemTier = 0;
    int Level = 0;
    int Experience = 0;

    // Three tiers for each quality.
    int TrueTier() const { return ItemTier + 3 * static_cast<int>(PartQuality); }
};

}  // namespace vexa
