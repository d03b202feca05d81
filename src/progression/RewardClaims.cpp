#include "progression/RewardClaims.h"

#include <algorithm>
#include <utility>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "progression/days/DailyObjectiveManager.h"

namespace vexa {

CareerRewardTrack& GetCareerTrack() {
    CareerRewardTrack& track = PlayerData::Self->RewardTracks->CareerTrack;
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    track.ProgressData.ProgressAmount = static_cast<float>(trophies);
    // Usually the next track begins in TakeCareerStep, when the player takes the last reward of this track. But an
    // update of the game may have made this track shorter, so that no reward is left to take. Then the next track
    // begins here, if there is one.
    const bool hasNextTrack = !track.NextTrackId.empty();
    if (track.AllClaimed() && hasNextTrack) track.UpgradeTrack(trophies);
    return track;
}

std::pair<const RewardDataDTO*, int> CareerRewardFrom(int trophies, std::initializer_list<RewardType> kinds) {
    for (const RewardTrackDTO& track : GameConfig::RewardTrackConfig) {
        if (track.TrackType != RewardTrackType::Career) continue;
        const std::size_t steps = std::min(track.TrackRewards.size(), track.UnlockRequirements.size());
        for (std::size_t step = 0; step < steps; ++step) {
            const RewardDataDTO& reward = track.TrackRewards[step];
            const int needed = track.UnlockRequirements[step];
            if (needed >= trophies && std::ranges::count(kinds, reward.RewardType)) return {&reward, needed};
        }
    }
    return {};
}

std::optional<RewardDataDTO> TakeCareerStep() {
    CareerRewardTrack& track = GetCareerTrack();
    const int step = track.ProgressData.ClaimedRewardIndex + 1;
    if (!track.IsClaimable(step)) return {};
    RewardDataDTO reward = track.TrackRewards[static_cast<std::size_t>(step)];
    // The player's record notes the reward under this name, which is the same on all of his devices. If two devices
    // take the same step, the merge of their records finds the name in both, and the player keeps the reward only once.
    reward.Claim = track.ProgressData.Id + " " + std::to_string(step);
    track.ProgressData.ClaimedRewardIndex = step;
    if (reward.Rank > PlayerData::Self->Progression.Rank) {
        PlayerData::Self->Progression.Rank = reward.Rank;
        StatsManager::Instance().Count(StatIds::CAREER_RANK);
    }
    // Here a next track always follows: the reward of the last one needs more trophies than anybody can win.
    if (track.AllClaimed()) track.UpgradeTrack(PlayerData::Self->Progression.CareerTrophies);
    StatsManager::Instance().Count(StatIds::CAREER_PATH_REWARD_CLAIMS);
    if (reward.RewardType == RewardType::Chest) StatsManager::Instance().Count(StatIds::CAREER_PATH_CHESTS_OPENED);
    // A silver crate is a step towards a golden one, wherever it comes from.
    if (reward.Id == "dcSilver") PlayerWalletManager::Instance().AddLootBoxPoints(1, LootBoxType::Gold);
    return reward;
}

std::vector<RewardDataDTO> RewardsOf(const DailyObjectiveAsset& objective) {
    const EconomyDTO& economy = GameConfig::Economy;
    std::vector<RewardDataDTO> rewards = objective.Rewards;
    for (RewardDataDTO& reward : rewards)
        if (reward.Id == Gval::CURRENCY_SOFT || reward.Id == Gval::CURRENCY_HARD)
            reward.Amount = DailyObjectiveManager::CalculateDailyObjectiveRewardAmount(
                reward.Amount, reward.Id == Gval::CURRENCY_SOFT ? economy.DailyObjectiveCoinMultiplier
                                                                : economy.DailyObjectiveGemMultiplier);
    return rewards;
}

void PayObjective(const DailyObjectiveAsset& objective) {
    for (const RewardDataDTO& reward : RewardsOf(objective)) {
        const std::string itemId = reward.Id + std::to_string(reward.Amount);
        PlayerWalletManager::Instance().IncrementBy(
            reward.Id, reward.Amount, SaveLater, Constants::RESOURCE_ITEM_TYPE_DAILYOBJECTIVE, itemId, WithExplosion);
    }
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

bool ClaimObjective(DailyObjectiveRewardTrack& objective) {
    if (!objective.Claimable()) return false;
    objective.Claim();
    // The player's record notes the rewards under this name, which is the same on all of his devices. If two devices
    // claim the same objective, the merge of their records finds the name in both, and the player keeps the rewards
    // only once.
    const std::string claim = objective.ProgressData.Id + " " + std::to_string(objective.ProgressData.ResetTime);
    for (const RewardDataDTO& reward : RewardsOf(*objective.Asset))
        PlayerData::Self->RewardTracks->NoteClaim(claim, reward.Id, reward.Amount);
    PayObjective(*objective.Asset);
    return true;
}

static bool hasUntoldPayment = false;  // objectives were paid, and the player hasn't been told yet

void PayReachedObjectives(DailyObjectives& endedDay) {
    // One objective asks the player to claim all others. It may stand before them in the list, and is then reached only
    // after the first round.
    for (int round = 0; round < 2; ++round)
        for (const auto& objective : endedDay.Tracks) hasUntoldPayment |= ClaimObjective(*objective);
}

bool TakeNewsOfPaidObjectives() { return std::exchange(hasUntoldPayment, false); }

}  // namespace vexa
