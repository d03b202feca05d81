/*
 * Builds the driver entries for results and standings, from an opponent or from the player's own
 * record. Fields that a source doesn't supply keep their defaults: opponents have no PowerLevel or
 * Trophies, and the player has no TrueTier.
 */
#include "career/CompetitorData.h"

#include "career/OpponentData.h"
#include "career/PlayerLapTimes.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"

namespace vexa {

// An opponent whose build has no car gets an empty CarName.
CompetitorData::CompetitorData(const OpponentData& opponent)
    : Name(opponent.Name),
      UserID(opponent.UserId),
      Clan(opponent.ClanName),
      CarName(opponent.Build.Car ? opponent.Build.Car->BaseCarValues()->Name() : ""),
      Avatar(opponent.Avatar),
      CountryCode(opponent.CountryCode),
      TrueTier(opponent.Rank),  // both names mean the rank in the career
      VIP(opponent.VIP) {}

CompetitorData::CompetitorData(const OpponentData& opponent, const PlayerLapTimes* lapTimes)
    : CompetitorData(opponent) {
    // Null lap times count as unfinished. The TotalTime is then 9999 and not the default 0, which
    // would look like the fastest time of all.
    const bool areAllLapsDone = lapTimes && lapTimes->LapsFinished();
    TotalTime = areAllLapsDone ? lapTimes->TotalTime() : NotFinished;
}

std::string CompetitorData::NameOf(const PlayerData& player) {
    return player.Profile.Name.empty() ? Localization::Translate("Race/HUD/You") : player.Profile.Name;
}

CompetitorData::CompetitorData(const PlayerData& player, float totalTime)
    : Name(NameOf(player)),
      UserID(player.Profile.Id),
      Clan(player.TeamInfo.TeamName),
      CarName(player.PlayerBuilds.ActiveCar().Name()),
      PowerLevel(player.PlayerBuilds.ActiveBuild()->PowerLevel),
      Avatar(player.Profile.Avatar),
      CountryCode(player.Profile.CountryCode),
      Trophies(player.Progression.CareerTrophies),
      TotalTime(totalTime),
      VIP(player.Profile.IsVIP) {}

}  // namespace vexa
