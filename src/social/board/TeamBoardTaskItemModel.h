#pragma once

#include "backend/Rewards.h"
#include "gamedata/TaskAssetData.h"
#include "social/list/TeamData.h"

namespace vexa {

// A task of the player's board, as it is counted and shown.
struct TeamBoardTaskItemModel {
    // The id of the task's asset. If the task must be done in a certain car or league, a "|" and the id of that car or
    // league follow. "anycar" and "anyleague" in their place allow all cars or leagues.
    std::string TaskId;
    std::string TaskAssetId;             // only the asset's id, without the "|" and what follows
    std::string StatId;                  // the statistic whose updates count
    std::string SubStatId;               // a field of that statistic; empty when the statistic itself counts
    double Amount = 0, Requirement = 0;  // what the team has done, and what it must do
    double PlayerContribution = 0;
    bool Completed = false, Claimed = false;
    const TaskAssetData* Asset = nullptr;
    // The member who did the most for a completed task. Players who have left the team aren't considered. Empty while
    // the task isn't completed, and when everybody who worked on it has left.
    std::string TopContributorName, TopContributorAvatar, TopContributorCountryCode;
    double TopContributorContribution = 0;
    RewardDataDTO RewardData;  // depends only on the tier of the team's board

    // Throws std::out_of_range for a task that the catalog doesn't know.
    TeamBoardTaskItemModel(const TeamBoardTaskDTO& task, const TeamData& team, int boardTier);

    std::string Description() const;
    std::string Target() const;  // the car or league, as the player reads it; empty for tasks without one
};

}  // namespace vexa
