/*
 * Copies a player's record into an opponent, and works out the event tier on demand.
 */
#include "career/OpponentData.h"

#include "gamedata/EventTierCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"

namespace vexa {

OpponentData::OpponentData(const PlayerData& player)
    : UserId(player.Profile.Id),
      Name(player.Profile.Name),
      ClanName(player.TeamInfo.TeamName),
      Avatar(player.Profile.Avatar),
      CountryCode(player.Profile.CountryCode),
      Rank(player.Progression.Rank),
      VIP(player.Profile.IsVIP) {
    // Without an active build, Build keeps its default.
    if (const auto build = player.PlayerBuilds.ActiveBuild()) Build = *build;
}

int OpponentData::EventTier() const {
    // EventPosition and PoolSize must be set before the first call: later changes don't alter the
    // stored tier.
    if (_eventTier == -1) _eventTier = EventTierCalculator().CalculatePlayerEventTier(EventPosition, PoolSize);
    return _eventTier;
}

}  // namespace vexa
