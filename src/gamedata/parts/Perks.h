#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace vexa {

// The kind of thing that a perk acts on.
enum class RarityPerkType { CarPartStat, Surface, Special, StatValue };
inline constexpr std::string_view RarityPerkTypeNames[] = {"CarPartStat", "Surface", "Special", "StatValue"};
constexpr std::span<const std::string_view> NamesOf(RarityPerkType) { return RarityPerkTypeNames; }

enum class PerkEffect { StatBuff, StatDrawback, CoinBonus, GemBonus, ExpBonus };
inline constexpr std::string_view PerkEffectNames[] = {"StatBuff", "StatDrawback", "CoinBonus", "GemBonus", "ExpBonus"};
constexpr std::span<const std::string_view> NamesOf(PerkEffect) { return PerkEffectNames; }

// Special abilities of a car. The car's template may list them, but no template does so yet. FinishlineBoost and
// OffTrackSlowdownReduce would work; the others have no effect.
enum class SpecialPerk {
    DriftBoost,
    LandingBoost,
    FinishlineBoost,
    MaxSpeedBoostRegenerate,
    OffTrackSlowdownReduce,
    NoLeadBoosterRegenerate,
    None,
};
inline constexpr std::string_view SpecialPerkNames[] = {"DriftBoost",
                                                        "LandingBoost",
                                                        "FinishlineBoost",
                                                        "MaxSpeedBoostRegenerate",
                                                        "OffTrackSlowdownReduce",
                                                        "NoLeadBoosterRegenerate",
                                                        "None"};
constexpr std::span<const std::string_view> NamesOf(SpecialPerk) { return SpecialPerkNames; }

// A perk is what a car part brings beside its values. The structs derived from this one name the part, surface, ability
// or value that the perk acts on.
struct PerkBase {
    RarityPerkType PerkType = RarityPerkType::CarPartStat;
    vexa::PerkEffect PerkEffect = vexa::PerkEffect::StatBuff;
    double PerkStrength = 0;
    int PerkLevel = 0;

    virtual ~PerkBase() = default;
};

// A part and its copies share one list.
using PerkList = std::shared_ptr<std::vector<std::shared_ptr<PerkBase>>>;
inline PerkList NoPerks() { return std::make_shared<PerkList::element_type>(); }

}  // namespace vexa
