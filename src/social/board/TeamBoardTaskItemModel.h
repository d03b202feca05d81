#pragma once

#include "backend/Rewards.h"
#include "gamedata/TaskAssetData.h"
#include "social/list/TeamData.h"

namespace vexa {

// A task of the player's board, as it is counted and shown.
struct TeamBoardTaskItemModel {
    // The asset's id. Behind a "|" may stand the car or league that counts; "anycar" and "anyleague" stand for all.
    std::string TaskId;
    std::string TaskAssetId;
    std::string StatId;                  // the statistic whose updates count
    std::string SubStatId;               // a field of that statistic; empty when the statistic itself counts
    double Amount = 0, Requirement = 0;  // what the team has done, and what it must do
    double PlayerContribution = 0;
    bool Completed = false, Claimed = false;
    const TaskAssetData* Asset = nullptr;
    // Of those who are still in the team, the one who did most for a completed task; empty when all have left.
    std::string TopContributorName, TopContributorAvatar, TopContributorCountryCode;
    double TopContributorContribution = 0;
    RewardDataDTO RewardData;

    // Throws std::out_of_range for a task that the catalog doesn't know.
    TeamBoardTaskItemModel(const TeamBoardTaskDTO& task, const TeamData& team, int boardTier);

    std::string Description() const;
    std::string Target() const;  // the car or league, as the player reads it; empty for tasks without one
};

}  // namespace vexa
