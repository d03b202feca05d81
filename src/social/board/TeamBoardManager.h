#pragma once

#include <memory>
#include <optional>

#include "player/record/Stat.h"
#include "player/record/StatsManager.h"
#include "social/board/TeamBoardTaskItemModel.h"
#include "social/board/TeamWork.h"

namespace vexa {

// Counts what the player does for his team's board, and tells it to the server: in the menu a moment later, and in a
// race at its end. What was told is kept apart from newer work until the server has answered, so that it counts once.
class TeamBoardManager : public GameEventListener {
public:
    // Made on first use; it outlives scenes.
    static TeamBoardManager& Instance();

    // Called with each newer record of the player's team.
    void Initialize(StatsManager& stats, std::shared_ptr<TeamData> team);
    // The player has no team any more.
    void Forget();
    // Called when the statistics that this manager listened to are gone. Initialize brings the new ones.
    void DropStatistics();

    // Tells the server what it doesn't know yet.
    void SendTeamBoardProgress();

    // Both mark a reward as taken in the player's record and return it. The caller gives the reward, and saves it
    // together with the mark. Empty when there is no reward to take.
    std::optional<RewardDataDTO> TakeTaskReward(const std::string& taskId);
    std::optional<RewardDataDTO> TakeBoardReward();

    // False for a member who has left another team this week: he waits for the next boards.
    bool InCurrentBoard() const;
    const std::vector<TeamBoardTaskItemModel>& ActiveTasks() const { return _activeTasks; }
    int ActiveBoardNumber() const { return _activeBoardNumber; }  // from 1; 0 without boards
    int Tier() const;                                             // how hard the boards are
    std::int64_t ResetDate() const;                               // when their week ends, in unix seconds
    bool AllBoardsClaimed() const { return _allBoardsClaimed; }

    // Tells the page to show the boards anew.
    Signal<> Changed;

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    // Goes on with what an earlier run of the game has counted for the same boards.
    void TakeUpWork();
    // Sends the claims again that the server hasn't received. A claim tells it that the player has taken a reward.
    void RepeatLostClaims();
    // Works out anew on which board the player works, and listens to the statistics that its tasks count.
    void Rebuild();
    void OpenBoard(const std::vector<TeamBoardDTO>& boards);  // the part of Rebuild for a team with boards

    // Called when a statistic grows: `update` holds only what was added, `total` is the whole statistic.
    void OnCounted(const Stat& update, const Stat& total);
    // Adds to the task that counts this statistic, when the player's board has one. `target` is a car or a league.
    void CountForTask(const std::string& statId, const std::string& target, double amount);

    // The mark of a claim in the player's record. `claim` is a task's id, or TeamRewardsDTO::ClaimOfBoard.
    std::string MarkOf(const std::string& claim) const;
    bool IsMarked(const std::string& claim) const;
    void SetMark(const std::string& claim);

    StatsManager* _stats = nullptr;
    std::shared_ptr<TeamData> _team;
    std::vector<TeamBoardTaskItemModel> _activeTasks;
    int _activeBoardNumber = 0;
    bool _allBoardsClaimed = true;
    TeamWork _work;                 // what the player has done, as far as the server hasn't confirmed it
    std::optional<double> _keepAt;  // when `_work` is to be written to the device; empty when nothing in it is new
    bool _awaitsAnswer = false;     // the server has been sent work, and hasn't answered yet
};

}  // namespace vexa
