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
    // The player may claim the same reward on another device, too, but he gets it only once. So the claim needs a name
    // that is the same on both devices: it is made of the league, the day that earned the reward, and a number.
    reward.Claim = tracks.NextClaim(leagueId + " " + std::to_string(track.ProgressData.ResetTime));
    const float medals = track.ProgressData.ProgressAmount;
    // Takes the reward's price off the track's medals. But with the last reward of a day, UpdateTrackProgress leaves
    // the medals as they are until midnight.
    track.UpdateTrackProgress(static_cast<int>(medals) - track.Price());
    // Notes by how much the claim has changed the track's medals: a number below 0, or 0 with a day's last reward.
    tracks.NoteClaim(reward.Claim, leagueId, static_cast<int>(track.ProgressData.ProgressAmount - medals));

    LeagueStat earned(MasterCatalog::GetLeague(leagueId).StatId);
    earned.CardDropsEarned = 1;
    earned.AllCardDropsEarned = track.Completed ? 1 : 0;
    StatsManager::Instance().UpdateStat(earned);
    Ask<Teams>().SendTeamBoardProgress();
    return reward;
}

}  // namespace vexa
