#include "progression/days/LoginDays.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/TimeUtils.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa::LoginDays {

LoginRewardTrack& Track(bool isVip) {
    Vexa2RewardTracks& tracks = *PlayerData::Self->RewardTracks;
    return isVip ? tracks.VIPLoginRewardTrack : tracks.LoginRewardTrack;
}

static bool CountIn(LoginRewardTrack& track) {
    if (!IsAnotherDay(track.ProgressData.ResetTime)) return false;
    if (track.AllClaimed()) track.UpgradeTrack();  // the next calendar begins
    track.ProgressData.ProgressAmount += 1;
    track.ProgressData.ResetTime = TimeUtils::GetNextResetServerTime();
    return true;
}

bool CountToday() {
    const bool isNewForVip = CountIn(Track(/*isVip=*/true));
    const bool isNewForAll = CountIn(Track(/*isVip=*/false));
    // Today can be new for the VIP calendar alone, when an old record has only now been given that calendar. This is
    // saved together with the next change of the record.
    if (!isNewForAll) return isNewForVip;
    StatsManager::Instance().Count(StatIds::DAYS_PLAYED);
    // The count of commercial breaks begins anew each day.
    PlayerProgression& progression = PlayerData::Self->Progression;
    const double start = GameConfig::Economy.InterstitialQueueResetIndex;
    if (PlayerModifier* breaks = progression.GetModifier(Constants::MODIFIER_INTERSTITIAL_PROGRESS))
        breaks->Value = start;
    else
        progression.AddModifier(Constants::MODIFIER_INTERSTITIAL_PROGRESS, start);
    ServicesController::PlayerDataService().UpdateRewardTracks();  // saves progression and statistics, too
    return true;
}

int GetUnclaimedLoginRewards(bool isVip) {
    const LoginRewardTrack& track = Track(isVip);
    const int first = track.ProgressData.ClaimedRewardIndex + 1;
    const std::vector<int>& days = track.Config.UnlockRequirements;
    return static_cast<int>(
        std::count_if(days.begin() + std::min<std::ptrdiff_t>(first, std::ssize(days)), days.end(),
                      [&](int day) { return track.ProgressData.ProgressAmount >= static_cast<float>(day); }));
}

std::optional<RewardDataDTO> Take(bool isVip, bool isDoubled) {
    LoginRewardTrack& track = Track(isVip);
    const int day = track.ProgressData.ClaimedRewardIndex + 1;
    if (!track.IsClaimable(day)) return {};
    RewardDataDTO reward = track.TrackRewards[static_cast<std::size_t>(day)];
    if (isDoubled) reward.Amount *= 2;
    track.ProgressData.ClaimedRewardIndex = day;
    // Two devices of the player may both take the reward of one day. It has the same name on both, so it counts only
    // once when their records are merged.
    reward.Claim =
        track.ProgressData.Id + " " + std::to_string(day) + " " + std::to_string(track.ProgressData.ResetTime);
    StatsManager::Instance().Count(StatIds::LOGIN_REWARD_CLAIMS);
    if (reward.RewardType == RewardType::Chest) StatsManager::Instance().Count(StatIds::LOGIN_CHESTS_OPENED);
    return reward;
}

}  // namespace vexa::LoginDays
