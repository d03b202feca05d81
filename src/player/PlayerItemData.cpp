/*
 * Fills a list row from whichever player record is at hand; fields that the record can't supply
 * keep their defaults from the header.
 */
#include "player/PlayerItemData.h"

namespace vexa {

static constexpr int UnknownTier = 6;  // a PlayerDTO doesn't tell the tier; no list shows it, so any number will do
static constexpr const char* NoTeam = "Free Agent";

// Both "Free Agent" and an empty name give an empty TeamName, so a row has one value for having no
// team.
static std::string TeamOf(const std::string& name) { return name == NoTeam ? "" : name; }

PlayerItemData::PlayerItemData(const PlayerDTO& player) : LeagueTier(UnknownTier) {
    Id = player.Id;
    // Progression, Profile and TeamInformation may each be missing, so each is tested before it is
    // read.
    if (player.Progression) {
        Trophies = player.Progression->CareerTrophies;
        Rank = player.Progression->Rank;
    }
    if (player.Profile) {
        Name = player.Profile->Name;
        Avatar = player.Profile->Avatar;
        CountryCode = player.Profile->CountryCode;
        VIP = player.Profile->IsVIP;
    }
    if (player.TeamInformation) TeamName = TeamOf(player.TeamInformation->TeamName);
}

PlayerItemData::PlayerItemData(const PlayerData& player)
    : Trophies(player.Progression.CareerTrophies),
      Name(player.Profile.Name),
      Avatar(player.Profile.Avatar),
      CountryCode(player.Profile.CountryCode),
      TeamName(TeamOf(player.TeamInfo.TeamName)),
      Rank(player.Progression.Rank),
      VIP(player.Profile.IsVIP) {
    // Id is inherited from ItemDataBaseModel, so the initializer list can't set it.
    Id = player.Profile.Id;
}

// CountryCode and Rank stay empty and 0 here, and VIP stays false.
PlayerItemData::PlayerItemData(const HighscorePlayerDTO& player)
    : Trophies(player.PlayerTrophies),
      LeagueTier(player.PlayerTrueTier),
      Name(player.PlayerName),
      Avatar(player.PlayerAvatar),
      TeamName(TeamOf(player.TeamName)) {
    Id = player.PlayerId;
}

}  // namespace vexa
