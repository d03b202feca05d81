#include "progression/days/MedalRewards.h"

#include "core/ports/Teams.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"

namespace vexa {

std::optional<RewardDataDTO> TakeMedalReward(const std::string& leagueId) {
    DailyMedalRewardTrack& track = PlayerData::Self->RewardTracks->GetDailyRewardTrack(leagueId);
    track.RefreshTimeCheck();
    if (!track.IsClaimable()) return {};
    track.UpdateTrackProgress(static_cast<int>(track.ProgressData.ProgressAmount) - track.Price());
    LeagueStat earned(MasterCatalog::GetLeague(leagueId).StatId);
    earned.CardDropsEarned = 1;
    earned.AllCardDropsEarned = track.Completed ? 1 : 0;
    StatsManager::Instance().UpdateStat(earned);
    Ask<Teams>().SendTeamBoardProgress();
    return track.Reward;
}

}  // namespace vexa
