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
class TeamBoards {
public:
    TeamBoards(Database& database, const People& people, Mail& mail);

    static std::int64_t WeekOf(std::int64_t now);  // when the week of that moment began

    struct Week {
        std::int64_t Start = 0;
        int Tier = 0;     // how hard the boards are, and how much they pay
        int Members = 0;  // when the week began
    };
    // Begins the present week for the team, unless it has begun: the members get by mail the rewards that they didn't
    // take from the last boards, then new boards come. Answers the present week.
    Week BeginWeek(const std::string& team, std::int64_t now);
    // The present week's boards.
    vexa::TeamCollaborationDTO Of(const std::string& team, std::int64_t now);
    // Counts what a member has done. `joined` is the date from which he takes part: mostly the Monday before he came,
    // so that this week's boards are his, too. For a player who has left another team this week it is later: then
    // nothing counts until the next boards. A call that comes again with the same `id` counts once.
    void Count(const std::string& team, const std::string& player, std::int64_t joined,
               const std::vector<vexa::TaskProgressUpdateDTO>& done, const std::string& id, std::int64_t now);
    // True also when he took the reward before, which changes nothing.
    bool ClaimTask(const std::string& team, const std::string& player, const std::string& task, std::int64_t now);
    bool ClaimBoard(const std::string& team, const std::string& player, int board, std::int64_t now);
    // True when he took any reward of this week.
    bool HasClaimed(const std::string& team, const std::string& player, std::int64_t now);
    // Called as a member leaves: what he could still have taken this week comes to him by mail. True when there is
    // something. Rewards that a member hasn't taken when the week ends are sent by BeginWeek.
    bool SendRewards(const std::string& team, const std::string& player, std::int64_t now);
    void Forget(const std::string& team);
    // Called within a transaction, as a member leaves who joined only lately: what he has done for this week's boards
    // doesn't count any more.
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
    std::optional<Week> LatestWeek(const std::string& team);  // the week that was begun last
    // The weeks that the team has left, the newest first. A few are kept: one may come back when a wrong clock is set
    // right.
    std::vector<Week> Shelved(const std::string& team);
    // In the database, all rows of a week stand under a key. While the week runs, that is the team's id; later, the id
    // and the week's start.
    void Move(const std::string& fromKey, const std::string& toKey);
    void Drop(const std::string& key);

    // Sends the members what they have left on the boards of a week that is over.
    void EndWeek(const std::string& team, const Week& last, std::int64_t now);
    // Sends one player what he has left on `boards`. False when there was nothing to send.
    bool SendRewardsOf(const vexa::TeamCollaborationDTO& boards, const std::string& team, const std::string& player,
                       std::int64_t now);

    // For how many members the next boards are made.
    int CountMembers(const std::string& team);
    // The tier of the week that begins at `start`. `last` is the week that the team leaves for it.
    int TierFor(const std::string& team, std::int64_t start, const std::optional<Week>& last);
    // The tier that follows on a shelved week.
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
    // All tasks that may come. The first three count races: one for each board, which begins with it. The others are
    // drawn anew each week.
    std::vector<Task> _tasks;
};

}  // namespace server
