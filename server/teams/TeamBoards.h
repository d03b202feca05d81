#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/TeamRecords.h"
#include "server/Database.h"
#include "server/Mail.h"
#include "server/Requests.h"
#include "server/people/People.h"

namespace server {

// Each Monday a team gets three boards of tasks, which its members work on together. Each completed task and board has
// a reward, which every member takes for himself. A team that clears all three boards is given harder ones the next
// week, which pay more.
//
// Some teams belong to people whom the server makes up. These people work on the boards, too.
class TeamBoards {
public:
    TeamBoards(Database& database, const People& people, Mail& mail);

    // A week begins on Monday, at midnight. Returns when the week of the moment `now` began.
    static std::int64_t WeekOf(std::int64_t now);

    struct Week {
        std::int64_t Start = 0;
        int Tier = 0;     // how hard the boards are, and how much they pay
        int Members = 0;  // for how many members the tasks are made; at least 1
    };
    // Returns the team's present week. Its first call in a week begins the week: the members get by mail the rewards
    // that they didn't take from the last boards, then new boards come.
    Week BeginWeek(const std::string& team, std::int64_t now);
    // The present week's boards.
    vexa::TeamCollaborationDTO Of(const std::string& team, std::int64_t now);
    // Counts what a member has done for this week's boards. `joined` is the Monday before he came to the team. But if
    // he had left another team since that Monday, `joined` is when he came, and nothing counts until the next Monday.
    // A call that arrives twice, with the same `id`, counts once.
    void Count(const std::string& team, const std::string& player, std::int64_t joined,
               const std::vector<vexa::TaskProgressUpdateDTO>& done, const std::string& id, std::int64_t now);
    // Notes that a member has taken the reward of a task. Returns false when the task isn't completed. To claim a
    // reward again changes nothing, and returns true.
    bool ClaimTask(const std::string& team, const std::string& player, const std::string& task, std::int64_t now);
    // Does what ClaimTask does, for the reward of a whole board.
    bool ClaimBoard(const std::string& team, const std::string& player, int board, std::int64_t now);
    // True when the member has taken any reward from this week's boards.
    bool HasClaimed(const std::string& team, const std::string& player, std::int64_t now);
    // Called when a member leaves the team during the week. Sends him by mail the rewards that he could still have
    // taken from the boards. Returns false when there are none.
    bool SendRewards(const std::string& team, const std::string& player, std::int64_t now);
    // Deletes the boards of a team that is dissolved.
    void Forget(const std::string& team);
    // Deletes what a member has done for this week's boards. Called within a transaction, when he leaves soon after he
    // joined. Otherwise accounts that are registered only for this could join, report any progress and leave again.
    void TakeBack(const std::string& team, const std::string& player);

private:
    struct Task {
        std::string Id;
        double Amount = 0;  // what one member is expected to do on an easy board
        static void Describe(auto& type) {
            type.Field("Id", &Task::Id);
            type.Field("Amount", &Task::Amount);
        }
    };
    // The week that the team is in. It may be over already, until BeginWeek begins the next one.
    std::optional<Week> CurrentWeek(const std::string& team);
    // The team's earlier weeks, the newest first. The team comes back to such a week if the server's clock was
    // ahead and is set right.
    std::vector<Week> Shelved(const std::string& team);
    // All rows of a week have the same key. For the CurrentWeek it is the team's id; for a Shelved one, the team's id
    // with the week's start. Move changes the key of the rows, and Drop deletes the rows.
    void Move(const std::string& fromKey, const std::string& toKey);
    void Drop(const std::string& key);

    // Sends each member the rewards that he didn't take from the boards of the week `last`, which is over.
    void EndWeek(const std::string& team, const Week& last, std::int64_t now);
    // Sends one player the rewards that he didn't take from `boards`. Returns false when there are none.
    bool SendRewardsOf(const vexa::TeamCollaborationDTO& boards, const std::string& team, const std::string& player,
                       std::int64_t now);

    // The number of members by which the tasks of new boards are measured. It can be lower than the number of accounts
    // in the team, because one person may have registered several of them.
    int CountMembers(const std::string& team);
    // The tier of the new week that begins at `start`. `last` is the week that ran before the new one, if any did.
    int TierFor(const std::string& team, std::int64_t start, const std::optional<Week>& last);
    // The tier that follows on `week`, one of the Shelved: higher if the team cleared all boards, lower if it cleared
    // none.
    int TierAfter(const std::string& team, const Week& week);

    // The tasks of a week, board by board.
    std::vector<Task> TasksOf(std::int64_t weekStart) const;
    // The boards of the week that stands under `key`, as they are at the moment `now`.
    vexa::TeamCollaborationDTO Fill(const std::string& team, const Week& week, std::int64_t now,
                                    const std::string& key);
    // How many races a member can have finished this week since he came.
    std::int64_t MostRaces(const std::string& player, std::int64_t now);

    Database& _database;
    const People& _people;
    Mail& _mail;
    Requests _requests;
    // All tasks that boards can have. The first three tasks count races, and each board begins with one of them. The
    // boards' other tasks are drawn anew each week.
    std::vector<Task> _tasks;
};

}  // namespace server
