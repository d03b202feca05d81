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
    track.RefreshTimeCheck();
    if (!track.IsClaimable()) return {};
    const float before = track.ProgressData.ProgressAmount;
    RewardDataDTO reward = track.Reward;
    // The claim is named after the day that earned it, since another device may make it later.
    reward.Claim = tracks.NextClaim(leagueId + " " + std::to_string(track.ProgressData.ResetTime));
    track.UpdateTrackProgress(static_cast<int>(before) - track.Price());
    // The claim has taken its price in medals. Only the day's last one leaves them as they were.
    tracks.NoteClaim(reward.Claim, leagueId, static_cast<int>(track.ProgressData.ProgressAmount - before));
    LeagueStat earned(MasterCatalog::GetLeague(leagueId).StatId);
    earned.CardDropsEarned = 1;
    earned.AllCardDropsEarned = track.Completed ? 1 : 0;
    StatsManager::Instance().UpdateStat(earned);
    Ask<Teams>().SendTeamBoardProgress();
    return reward;
}

}  // namespace vexa
