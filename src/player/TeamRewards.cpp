#include "player/TeamRewards.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"

namespace vexa {

static constexpr std::string_view ClaimPrefix = "Team ";  // the names of all claims of team rewards begin with it

static RewardDataDTO OfTier(const std::vector<RewardDataDTO>& byTier, int tier) {
    if (byTier.empty()) return {};
    return byTier[static_cast<std::size_t>(std::clamp(tier, 0, static_cast<int>(byTier.size()) - 1))];
}

RewardDataDTO TeamRewards::OfTask(int tier) { return OfTier(GameConfig::Economy.TeamBoardTaskRewardByTier, tier); }
RewardDataDTO TeamRewards::OfBoard(int tier) { return OfTier(GameConfig::Economy.TeamBoardClearRewardByTier, tier); }

std::string TeamRewards::ClaimOf(std::int64_t resetDate, const std::string& rewardName) {
    std::string claim = std::string(ClaimPrefix) + std::to_string(resetDate) + " " + rewardName;
    std::ranges::replace(claim, '|', ' ');  // in the stored text, '|' stands between a modifier and its value
    return claim;
}

// When the player takes a reward from the board, his record gets a modifier and a claim with the reward's name. When he
// takes it from his mail, the record gets only the claim. The record keeps no more than the latest claims, but a
// modifier stays until the week is over. So either of the two shows that the reward was taken.
bool TeamRewards::IsTaken(const std::string& claim) {
    PlayerData& player = *PlayerData::Self;
    return player.Progression.HasModifier(claim) || (player.RewardTracks && player.RewardTracks->HasClaim(claim));
}

void TeamRewards::ForgetOtherWeeks(std::int64_t resetDate) {
    std::erase_if(PlayerData::Self->Progression.Modifiers, [week = ClaimOf(resetDate, "")](const auto& mark) {
        return mark.Id.starts_with(ClaimPrefix) && !mark.Id.starts_with(week);
    });
}

std::vector<RewardDataDTO> TeamRewards::StillOwed(const TeamRewardsDTO& letter) {
    std::vector<RewardDataDTO> owed;
    for (const std::string& rewardName : letter.Claims) {
        const std::string claim = ClaimOf(letter.ResetDate, rewardName);
        if (IsTaken(claim)) continue;
        owed.push_back(TeamRewardsDTO::IsOfBoard(rewardName) ? OfBoard(letter.Tier) : OfTask(letter.Tier));
        owed.back().Claim = claim;
    }
    return owed;
}

}  // namespace vexa
