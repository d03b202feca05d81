#include "progression/days/MedalRewards.h"

#include "core/ports/Teams.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"

namespace vexa {

std::optional<RewardDataDTO> TakeMedalReward(const std::string& leagueId) {
    Vexa2RewardTracks& tracks = *PlayerData::Self->RewardTracks;
    DailyMedalRewardTrack& track = tracks.GetDailyRewardTrack(leagueId);
    track.RefreshTimeCheck();  // a new day may have begun
    if (!track.IsClaimable()) return {};
    RewardDataDTO reward = track.Reward;
    // Another device of the player may claim the same reward later, and he keeps it once. Both find the same name for
    // it: the league, the day that earned it, and a number.
    reward.Claim = tracks.NextClaim(leagueId + " " + std::to_string(track.ProgressData.ResetTime));
    const float medals = track.ProgressData.ProgressAmount;
    // The last reward of a day takes no medals: UpdateTrackProgress then leaves them as they are until midnight.
    track.UpdateTrackProgress(static_cast<int>(medals) - track.Price());
    // Noted with the claim is what it has taken from the track's medals, as a number below 0.
    tracks.NoteClaim(reward.Claim, leagueId, static_cast<int>(track.ProgressData.ProgressAmount - medals));

    LeagueStat earned(MasterCatalog::GetLeague(leagueId).StatId);
    earned.CardDropsEarned = 1;
    earned.AllCardDropsEarned = track.Completed ? 1 : 0;
    StatsManager::Instance().UpdateStat(earned);
    Ask<Teams>().SendTeamBoardProgress();
    return reward;
}

}  // namespace vexa
