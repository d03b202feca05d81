/*
 * Turns a designer's flat perk record into an object of the perk class that fits its PerkType.
 * Convert picks the target field to fill, and the Make overloads create the object, copy the three
 * values common to all perks and set that field.
 */
#include "spare/gamedata/parts/PartPerks.h"

namespace vexa {

template <class Perk>
static std::shared_ptr<Perk> Make(const InspectorPerk& authored) {
    auto perk = std::make_shared<Perk>();
    perk->PerkType = authored.PerkType;
    perk->PerkEffect = authored.PerkEffect;
    perk->PerkStrength = authored.PerkStrength;
    return perk;
}

// Perk is deduced from the class that declares the field, so the field alone decides which class
// is created.
template <class Perk, class Target>
static std::shared_ptr<Perk> Make(const InspectorPerk& authored, Target Perk::* field, Target target) {
    auto perk = Make<Perk>(authored);
    perk.get()->*field = target;
    return perk;
}

std::shared_ptr<PerkBase> InspectorPerk::Convert() const {
    switch (PerkType) {
        case RarityPerkType::Surface:
            return Make(*this, &SurfaceTypePerk::TargetSurfaceType, TargetSurfaceType);
        case RarityPerkType::Special:
            return Make(*this, &SpecialTypePerk::SpecialType, Special);
        case RarityPerkType::StatValue:
            return Make(*this, &StatTypePerk::StatType, StatPerk);
        default:
            break;
    }
    const bool isForBoost = PerkType == RarityPerkType::CarPartStat && TargetCarPartType == CarPartType::Boost;
    if (!isForBoost) return Make(*this, &CarPartPerk::TargetCarPartType, TargetCarPartType);
    const auto boost = Make(*this, &BoostPartPerk::TargetBoostPartType, TargetBoostPartType);
    // CarPartPerk declares this field, so passing it to Make would have created a plain
    // CarPartPerk.
    boost->TargetCarPartType = TargetCarPartType;
    return boost;
}

}  // namespace vexa
