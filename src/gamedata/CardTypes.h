#pragma once

#include <span>
#include <string>
#include <string_view>

#include "core/UseEngine.h"

// The small vocabulary that cards, chests and rewards share.
namespace vexa {

// A picture by its name; "icon:star" and the like are drawn as shapes, so they are sharp at every size.
using Sprite = std::string;

// The name of an enumeration's value in files and logs.
template <class Enumeration>
std::string ValueName(Enumeration value) {
    return std::string(NamesOf(value)[static_cast<std::size_t>(value)]);
}

enum class RarityId { Common, Rare, Epic, Legendary };
inline constexpr int RarityCount = 4;
inline constexpr std::string_view RarityIdNames[] = {"Common", "Rare", "Epic", "Legendary"};
constexpr std::span<const std::string_view> NamesOf(RarityId) { return RarityIdNames; }

enum class CarPartType { Car, Engine, Gearbox, Suspension, Tires, Boost, Cosmetic };
inline constexpr std::string_view CarPartTypeNames[] = {"Car",   "Engine", "Gearbox", "Suspension",
                                                        "Tires", "Boost",  "Cosmetic"};
constexpr std::span<const std::string_view> NamesOf(CarPartType) { return CarPartTypeNames; }

// Which trophies of the player are compared with the `UnlockTrophies` of a card: those of his whole career, or only
// those that he has won in the card's league.
enum class UnlockType { Career, League };
inline constexpr std::string_view UnlockTypeNames[] = {"Career", "League"};
constexpr std::span<const std::string_view> NamesOf(UnlockType) { return UnlockTypeNames; }

// The kind of a car, which tells at a glance how the car looks and drives.
enum class CarClass { Compact, Muscle, Rally, Touring, Buggy, Supercar };
inline constexpr std::string_view CarClassNames[] = {"Compact", "Muscle", "Rally", "Touring", "Buggy", "Supercar"};
constexpr std::span<const std::string_view> NamesOf(CarClass) { return CarClassNames; }

// Kinds of car bodies.
enum class BaseCar { Marlowe, Drover, Tsubame, Badger, Meridian, Pico, CortegeMK1, Fiora256 };
inline constexpr std::string_view BaseCarNames[] = {"Marlowe",  "Drover", "Tsubame",    "Badger",
                                                    "Meridian", "Pico",   "CortegeMK1", "Fiora256"};
constexpr std::span<const std::string_view> NamesOf(BaseCar) { return BaseCarNames; }

// The kind of races for which a track or a league is made. Nothing uses the value DoesntWork.
enum class League { Street, Rally, Touring, Daily, Tutorial, DoesntWork };
inline constexpr std::string_view LeagueNames[] = {"Street", "Rally", "Touring", "Daily", "Tutorial", "DoesntWork"};
constexpr std::span<const std::string_view> NamesOf(League) { return LeagueNames; }

// What a product of the store gives. In the recipe of a chest, a type from CommonCard to LegendaryCard says how rare
// the cards are.
enum class ProductType {
    Gems,
    Coins,
    Chest,
    CommonCard,
    RareCard,
    EpicCard,
    LegendaryCard,
    AdCurrencyGain,
    Tickets,
    VIP,
    Cosmetic
};
inline constexpr std::string_view ProductTypeNames[] = {"Gems",     "Coins",    "Chest",         "CommonCard",
                                                        "RareCard", "EpicCard", "LegendaryCard", "AdCurrencyGain",
                                                        "Tickets",  "VIP",      "Cosmetic"};
constexpr std::span<const std::string_view> NamesOf(ProductType) { return ProductTypeNames; }

struct AttributeData {
    int Speed = 0;
    int Acceleration = 0;
    int Handling = 0;
    int Boost = 0;
    bool operator==(const AttributeData&) const = default;
};

}  // namespace vexa
