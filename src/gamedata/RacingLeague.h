#pragma once

#include <optional>

#include "engine/base/Localization.h"
#include "gamedata/CarPartBuild.h"

namespace vexa {

// Whether a player can race in a league. An Open league is open to everybody, and a CareerTrophyLocked one to players
// with enough career trophies. ComingSoon and EarlyAccess leagues are closed to everybody; the game has none so far.
enum class LeagueAvailability { Open, CareerTrophyLocked, ComingSoon, EarlyAccess };
inline constexpr std::string_view LeagueAvailabilityNames[] = {"Open", "CareerTrophyLocked", "ComingSoon",
                                                               "EarlyAccess"};
constexpr std::span<const std::string_view> NamesOf(LeagueAvailability) { return LeagueAvailabilityNames; }

struct ChestAssetData;

struct CatalogCars {
    std::vector<const CarValues*> CarList;
};

struct CatalogParts {
    std::vector<CarPartAssetData*> PartsInSet;
};

struct RacingLeague {
    std::string Id;  // "street", "rally", ...
    League league = League::Street;
    vexa::LeagueAvailability LeagueAvailability = vexa::LeagueAvailability::Open;
    int UnlockTrophyRequirement = 0;  // career trophies
    std::string StatId;               // the league's id in statistics, mostly the same as `Id`
    // The cars and the parts that name this league; unset when there are none.
    std::optional<CatalogCars> CarsInLeague;
    std::optional<CatalogParts> PartsInLeague;
    Sprite IconInCard;
    Sprite IconInCardInfo;
    Sprite IconInLeagueSelect;
    Sprite IconInCardSmall;
    Color LeagueColorLight;
    Color LeagueColorDefault;
    Color LeagueColorShadow;
    Sprite LeagueChestIcon;
    const ChestAssetData* LeagueUnlockChest = nullptr;  // the chest that a player gets once the league is open to him
    // What an opponent or a player drives in this league as long as he has no build of his own for it.
    CarPartBuild DefaultLeagueBuild;

    std::string Name() const { return Localization::Translate(_translationKey); }
    // As in "Street League".
    std::string FullName() const { return Localization::Translate("Career/League/Full Name/" + Id); }

    static void Describe(auto& type) {
        type.Field("Id", &RacingLeague::Id);
        type.Field("league", &RacingLeague::league);
        type.Field("LeagueAvailability", &RacingLeague::LeagueAvailability);
        type.Field("UnlockTrophyRequirement", &RacingLeague::UnlockTrophyRequirement);
        type.Field("StatId", &RacingLeague::StatId);
        type.Field("IconInCard", &RacingLeague::IconInCard);
        type.Field("IconInCardInfo", &RacingLeague::IconInCardInfo);
        type.Field("IconInLeagueSelect", &RacingLeague::IconInLeagueSelect);
        type.Field("IconInCardSmall", &RacingLeague::IconInCardSmall);
        type.Field("LeagueColorLight", &RacingLeague::LeagueColorLight);
        type.Field("LeagueColorDefault", &RacingLeague::LeagueColorDefault);
        type.Field("LeagueColorShadow", &RacingLeague::LeagueColorShadow);
        type.Field("LeagueChestIcon", &RacingLeague::LeagueChestIcon);
        type.Field("LeagueUnlockChest", &RacingLeague::_unlockChestId);
        type.Field("TranslationKey", &RacingLeague::_translationKey);
        type.Field("DefaultLeagueBuild", &RacingLeague::DefaultLeagueBuild);
    }

private:
    friend class MasterCatalog;
    std::string _unlockChestId;  // MasterCatalog looks up LeagueUnlockChest by this id
    std::string _translationKey;
};

}  // namespace vexa
