#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

enum class StatPerk { TopSpeed, Acceleration, Stability, Grip, Boost, BoostRegenerate };
inline constexpr std::string_view StatPerkNames[] = {"TopSpeed", "Acceleration", "Stability",
                                                     "Grip",     "Boost",        "BoostRegenerate"};
constexpr std::span<const std::string_view> NamesOf(StatPerk) { return StatPerkNames; }

struct CarPartPerk : PerkBase {
    CarPartType TargetCarPartType = CarPartType::Car;
};

struct BoostPartPerk : CarPartPerk {
    BoostSubType TargetBoostPartType = BoostSubType::Kers;
};

struct SurfaceTypePerk : PerkBase {
    CarPartSurfaceType TargetSurfaceType = CarPartSurfaceType::Tarmac;
};

struct SpecialTypePerk : PerkBase {
    SpecialPerk SpecialType = SpecialPerk::DriftBoost;
};

struct StatTypePerk : PerkBase {
    StatPerk StatType = StatPerk::TopSpeed;
};

// The effects of several perks, added up for each value of a car.
struct PerkEffectData {
    float TopSpeed = 0, Acceleration = 0, Stability = 0, Grip = 0, Boost = 0, BoostRegenerate = 0;
};

// A perk as a designer writes it. PerkType says what the perk acts on: a part, a surface, a value of the car or
// something special. Of the fields from TargetCarPartType to StatPerk, only those for this type are read.
struct InspectorPerk {
    std::string Name;
    RarityPerkType PerkType = RarityPerkType::CarPartStat;
    vexa::PerkEffect PerkEffect = vexa::PerkEffect::StatBuff;
    CarPartType TargetCarPartType = CarPartType::Car;
    BoostSubType TargetBoostPartType = BoostSubType::Kers;
    CarPartSurfaceType TargetSurfaceType = CarPartSurfaceType::Tarmac;
    SpecialPerk Special = SpecialPerk::DriftBoost;
    vexa::StatPerk StatPerk = vexa::StatPerk::TopSpeed;
    double PerkStrength = 0;

    std::shared_ptr<PerkBase> Convert() const;

    static void Describe(auto& type) {
        type.Field("Name", &InspectorPerk::Name);
        type.Field("PerkType", &InspectorPerk::PerkType);
        type.Field("PerkEffect", &InspectorPerk::PerkEffect);
        type.Field("TargetCarPartType", &InspectorPerk::TargetCarPartType);
        type.Field("TargetBoostPartType", &InspectorPerk::TargetBoostPartType);
        type.Field("TargetSurfaceType", &InspectorPerk::TargetSurfaceType);
        type.Field("Special", &InspectorPerk::Special);
        type.Field("StatPerk", &InspectorPerk::StatPerk);
        type.Field("PerkStrength", &InspectorPerk::PerkStrength);
    }
};

// The perks of a car model. No car acts on them yet.
struct CarPerks {
    std::vector<InspectorPerk> CorePerks = {Default("Default1"), Default("Default2"), Default("Default3"),
                                            Default("Default4")};
    InspectorPerk MasterPerk = Default("DefaultMaster");

    static void Describe(auto& type) {
        type.Field("CorePerks", &CarPerks::CorePerks);
        type.Field("MasterPerk", &CarPerks::MasterPerk);
    }

private:
    static InspectorPerk Default(std::string name) {
        return {.Name = std::move(name), .TargetCarPartType = CarPartType::Engine, .PerkStrength = 1};
    }
};

}  // namespace vexa
