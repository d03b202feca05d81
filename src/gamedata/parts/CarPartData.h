#pragma once

#include "gamedata/CardTypes.h"
#include "gamedata/parts/Perks.h"

namespace vexa {

enum class PartQuality { Rust, Iron, Steel, Chrome, Titanium, Carbon };
inline constexpr std::string_view PartQualityNames[] = {"Rust", "Iron", "Steel", "Chrome", "Titanium", "Carbon"};
constexpr std::span<const std::string_view> NamesOf(PartQuality) { return PartQualityNames; }

enum class Status { None, Locked, Favorite };
enum class PartLocation { Inventory, Installed };

enum class CarPartSurfaceType { Tarmac, Gravel };
inline constexpr std::string_view CarPartSurfaceTypeNames[] = {"Tarmac", "Gravel"};
constexpr std::span<const std::string_view> NamesOf(CarPartSurfaceType) { return CarPartSurfaceTypeNames; }

inline constexpr int TiersPerQuality = 3;
inline constexpr int CARPART_MAX_TIER = 18;  // the number of tiers; TrueTier counts from 0

// Gives each part that is made a number of its own.
class CarPartCounter {
public:
    static int GetNumber() { return ++_carPartAmount; }

private:
    static inline int _carPartAmount = 0;
};

// A car part whose value grows with quality, tier and level. Only debug pages make such parts. The parts that players
// own are cards: see CarPartAssetData.
struct CarPartData {
    vexa::CarPartType CarPartType = vexa::CarPartType::Engine;
    vexa::PartQuality PartQuality = vexa::PartQuality::Rust;
    RarityId Rarity = RarityId::Common;
    PerkList Perks = NoPerks();
    int ItemTier = 0;  // within its quality
    int Level = 0;
    int Experience = 0;
    vexa::Status Status = vexa::Status::None;
    vexa::PartLocation PartLocation = vexa::PartLocation::Inventory;
    int CurrentCarNumber = 0;  // of the car that has this part; 0: none
    bool isNew = false;
    CarPartSurfaceType SurfaceType = CarPartSurfaceType::Tarmac;
    int CarPartDataNumber = CarPartCounter::GetNumber();

    CarPartData() = default;
    // A part like `part`, for another ground.
    CarPartData(const CarPartData& part, CarPartSurfaceType surface) : CarPartData(part) {
        SurfaceType = surface;
        CarPartDataNumber = CarPartCounter::GetNumber();
    }
    virtual ~CarPartData() = default;

    int TrueTier() const { return ItemTier + TiersPerQuality * static_cast<int>(PartQuality); }
};

}  // namespace vexa
