#include "player/TeamRewards.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "player/record/PlayerData.h"
#include "player/record/RewardTracks.h"

namespace vexa {

static constexpr std::string_view ClaimPrefix = "Team ";  // with which the names of these claims begin

static RewardDataDTO OfTier(const std::vector<RewardDataDTO>& byTier, int tier) {
    if (byTier.empty()) return {};
    return byTier[static_cast<std::size_t>(std::clamp(tier, 0, static_cast<int>(byTier.size()) - 1))];
}

RewardDataDTO TeamRewards::OfTask(int tier) { return OfTier(GameConfig::Economy.TeamBoardTaskRewardByTier, tier); }
RewardDataDTO TeamRewards::OfBoard(int tier) { return OfTier(GameConfig::Economy.TeamBoardClearRewardByTier, tier); }

std::string TeamRewards::ClaimOf(std::int64_t resetDate, const std::string& claimed) {
    std::string claim = std::string(ClaimPrefix) + std::to_string(resetDate) + " " + claimed;
    std::ranges::replace(claim, '|', ' ');  // in the stored text, '|' parts a modifier from its value
    return claim;
}

// A reward from the board leaves a modifier and a claim, one from the mail only a claim. The modifier stays until the
// week is over; of the claims, the oldest are dropped when there are too many.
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
    for (const std::string& claimed : letter.Claims) {
        const std::string claim = ClaimOf(letter.ResetDate, claimed);
        if (IsTaken(claim)) continue;
        owed.push_back(TeamRewardsDTO::IsOfBoard(claimed) ? OfBoard(letter.Tier) : OfTask(letter.Tier));
        owed.back().Claim = claim;
    }
    return owed;
}

}  // namespace vexa
