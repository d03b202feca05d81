/*
 * Turns a task from the server into what the board counts and shows. The constructor splits the id
 * to find the statistic, reads the player's own share from the participants and, for a completed
 * task, looks for the top contributor. Description and Target later build their texts from the ids
 * stored there.
 */
#include "social/board/TeamBoardTaskItemModel.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "player/TeamRewards.h"
#include "player/record/PlayerData.h"
#include "player/record/Statistics.h"

namespace vexa {

// The target is what a task's id names behind its "|": the car or league in which the task is to be done.
static std::string StatOfTarget(const std::string& target) {
    // Neither "anyleague" nor "anycar" starts with "v_", so without these two tests both would be
    // looked up as leagues.
    if (target == "anyleague") return StatIds::OVERALL_LEAGUE_STATS;
    if (target == "anycar") return StatIds::OVERALL_CAR_STATS;
    const bool isCar = target.starts_with("v_");
    return isCar ? MasterCatalog::GetCarAssetData(target).StatId : MasterCatalog::GetLeague(target).StatId;
}

// Members are initialized in the order of their declaration, so TaskAssetId must stay declared
// before Asset, which is looked up by it.
TeamBoardTaskItemModel::TeamBoardTaskItemModel(const TeamBoardTaskDTO& task, const TeamData& team, int boardTier)
    : TaskId(task.Id),
      TaskAssetId(task.Id.substr(0, task.Id.find('|'))),
      Amount(task.Amount),
      Requirement(task.Requirement),
      Completed(task.Completed),
      Asset(&MasterCatalog::GetTaskAsset(TaskAssetId)),
      RewardData(TeamRewards::OfTask(boardTier)) {
    // For "Task#3|v_a", StatId is the statistic of the car "v_a", and SubStatId is the field that
    // the asset "Task#3" names.
    if (const std::size_t at = task.Id.find('|'); at != std::string::npos) {
        StatId = StatOfTarget(task.Id.substr(at + 1));
        SubStatId = Asset->StatId;  // a field of the target's statistic
    } else {
        StatId = Asset->StatId;
    }
    const std::string& me = PlayerData::Self->Profile.Id;
    const auto mine = std::ranges::find(task.Participants, me, &TeamBoardTaskParticipantDTO::Id);
    if (mine != task.Participants.end()) {
        Claimed = mine->RewardClaimed;
        PlayerContribution = mine->Amount;
    }
    if (!Completed) return;
    // Sorts a copy, largest amount first. Equal amounts keep the server's order: with 5, 9 and 9,
    // the first 9 wins, or the second if the first player has no profile among the team's members.
    auto byContribution = task.Participants;
    std::ranges::stable_sort(byContribution, std::greater(), &TeamBoardTaskParticipantDTO::Amount);
    for (const TeamBoardTaskParticipantDTO& participant : byContribution) {
        const auto player = std::ranges::find(team.TeamMembersExpanded, participant.Id, &PlayerDTO::Id);
        if (player == team.TeamMembersExpanded.end() || !player->Profile) continue;
        TopContributorName = player->Profile->Name;
        TopContributorAvatar = player->Profile->Avatar;
        TopContributorCountryCode = player->Profile->CountryCode;
        TopContributorContribution = participant.Amount;
        return;
    }
}

std::string TeamBoardTaskItemModel::Description() const {
    std::string term = std::string(Constants::TASK_DESCRIPTION_PATH) + TaskAssetId;
    std::ranges::replace(term, '#', ' ');  // the task "Task#3" is described by the term "Task 3"
    return Localization::Translate(term);
}

std::string TeamBoardTaskItemModel::Target() const {
    if (StatId == StatIds::OVERALL_LEAGUE_STATS) return Localization::Translate("Teams/TeamBoard/Any League");
    if (StatId == StatIds::OVERALL_CAR_STATS) return Localization::Translate("Teams/TeamBoard/Any Car");
    return MasterCatalog::GetCarOrLeagueNameByStatId(StatId);  // empty for a task without a target
}

}  // namespace vexa
