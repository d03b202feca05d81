#include "server/teams/TeamBoards.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "protocol/Limits.h"
#include "server/Caller.h"
#include "server/Players.h"

namespace server {

using engine::Json;
using vexa::TeamRewardsDTO;

static constexpr std::int64_t WeekLength = 7 * 86400, FirstMonday = 4 * 86400;  // 1970 began on a Thursday
static constexpr std::size_t Boards = 3, TasksOnBoard = 6;
static constexpr int HighestTier = 6;
static constexpr int MembersPerTier = 8;        // a made-up team begins one tier higher for each 8 members
static constexpr std::size_t WeeksShelved = 4;  // see ShelfKey

// Two tables keep the boards. `team_weeks` has a row for each team's week. `team_work` has a row for each task and
// member: what he has done of the task, and whether he took its reward. A completed board has a reward of its own. When
// a member has taken that, `team_work` has a row for it, too, in which the task is called TeamRewardsDTO::ClaimOfBoard.
TeamBoards::TeamBoards(Database& database, const People& people, Mail& mail)
    : _database(database), _people(people), _mail(mail), _requests(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS team_weeks (team TEXT PRIMARY KEY, start INTEGER NOT NULL, tier INTEGER NOT NULL, "
        "members INTEGER NOT NULL)");
    _database.Run(
        "CREATE TABLE IF NOT EXISTS team_work (team TEXT NOT NULL, task TEXT NOT NULL, player TEXT NOT NULL, "
        "amount REAL DEFAULT 0, claimed INTEGER DEFAULT 0, PRIMARY KEY (team, task, player)) WITHOUT ROWID");
    const Json tasks = engine::Files::ReadJson(engine::Files::Content() / "catalog/team-board.json");
    for (const Json& task : tasks.Items()) _tasks.push_back(engine::FromJson<Task>(task));
}

std::int64_t TeamBoards::WeekOf(std::int64_t now) {
    return (now - FirstMonday) / WeekLength * WeekLength + FirstMonday;
}

static std::int64_t LastSecondOf(const TeamBoards::Week& week) { return week.Start + WeekLength - 1; }

// The server's clock may be wrong for a while. When it is set right, a team may come back to a week that it has left.
// So the last weeks are kept on a shelf: their rows stand under the team's id and the week's start. The rows of the
// present week stand under the team's id alone.
static std::string ShelfKey(const std::string& team, std::int64_t start) { return team + "@" + std::to_string(start); }

TeamBoards::Week TeamBoards::BeginWeek(const std::string& team, std::int64_t now) {
    const std::int64_t start = WeekOf(now);
    if (const auto known = CurrentWeek(team); known && known->Start == start) return *known;
    return _database.Transaction([&] {
        const std::optional<Week> last = CurrentWeek(team);
        if (last && last->Start == start) return *last;  // another caller was faster
        // When the clock was ahead and has been set back, `last` lies in the future, and isn't over.
        const bool isLastOver = last && last->Start < start;
        if (isLastOver) EndWeek(team, *last, now);
        if (last) Move(team, ShelfKey(team, last->Start));

        // If the team has been in this week before, the week comes back from the shelf and goes on as it was left.
        Move(ShelfKey(team, start), team);
        if (const std::optional<Week> back = CurrentWeek(team)) return *back;

        const Week next{start, TierFor(team, start, last), std::max(CountMembers(team), 1)};
        const std::vector<Week> shelved = Shelved(team);
        for (std::size_t i = WeeksShelved; i < shelved.size(); ++i) Drop(ShelfKey(team, shelved[i].Start));
        _database.Run("INSERT INTO team_weeks (team, start, tier, members) VALUES (?, ?, ?, ?)",
                      {team, next.Start, next.Tier, next.Members});
        return next;
    });
}

// Reads the columns start, tier and members.
static TeamBoards::Week WeekIn(const Database::Row& row) {
    return {NumberIn<std::int64_t>(row[0]), NumberIn<int>(row[1]), NumberIn<int>(row[2])};
}

std::optional<TeamBoards::Week> TeamBoards::CurrentWeek(const std::string& team) {
    const auto rows = _database.Run("SELECT start, tier, members FROM team_weeks WHERE team = ?", {team});
    return rows.empty() ? std::nullopt : std::optional(WeekIn(rows[0]));
}

std::vector<TeamBoards::Week> TeamBoards::Shelved(const std::string& team) {
    std::vector<Week> weeks;
    // The weeks that were begun last come first. 'A' follows '@', so the query finds all keys that begin with the
    // team's id and an '@'.
    for (const auto& row :
         _database.Run("SELECT start, tier, members FROM team_weeks WHERE team > ? AND team < ? ORDER BY rowid DESC",
                       {team + "@", team + "A"}))
        weeks.push_back(WeekIn(row));
    return weeks;
}

void TeamBoards::Move(const std::string& fromKey, const std::string& toKey) {
    _database.Run("UPDATE team_weeks SET team = ? WHERE team = ?", {toKey, fromKey});
    _database.Run("UPDATE team_work SET team = ? WHERE team = ?", {toKey, fromKey});
}

void TeamBoards::Drop(const std::string& key) {
    _database.Run("DELETE FROM team_weeks WHERE team = ?", {key});
    _database.Run("DELETE FROM team_work WHERE team = ?", {key});
}

void TeamBoards::EndWeek(const std::string& team, const Week& last, std::int64_t now) {
    // BeginWeek puts the week on the shelf only after this. So its rows still stand under the team's id.
    const std::string& key = team;
    const auto boards = Fill(team, last, LastSecondOf(last), key);
    // `joined` is the date from which a member counts for the boards. That is mostly the Monday before he came.
    for (const auto& row :
         _database.Run("SELECT player FROM team_members WHERE team = ? AND joined <= ?", {team, last.Start}))
        SendRewardsOf(boards, team, row[0], now);
}

bool TeamBoards::SendRewards(const std::string& team, const std::string& player, std::int64_t now) {
    const std::optional<Week> week = CurrentWeek(team);
    return week && SendRewardsOf(Fill(team, *week, now, team), team, player, now);
}

static bool HasWorked(const std::string& player, const vexa::TeamCollaborationDTO& boards) {
    for (const vexa::TeamBoardDTO& board : boards.Boards)
        for (const vexa::TeamBoardTaskDTO& task : board.Tasks)
            for (const auto& participant : task.Participants)
                if (participant.Id == player && participant.Amount > 0) return true;
    return false;
}

// The rewards that a player could still take from the boards.
static std::vector<std::string> UnclaimedBy(const std::string& player, const vexa::TeamCollaborationDTO& boards) {
    std::vector<std::string> unclaimed;
    for (std::size_t b = 0; b < boards.Boards.size(); ++b) {
        const vexa::TeamBoardDTO& board = boards.Boards[b];
        // The game pays a board's own reward after those of its tasks. So a board that was paid has no reward left.
        const bool isPaid = std::ranges::count(board.BoardClaimants, player) > 0;
        if (isPaid) continue;
        for (const vexa::TeamBoardTaskDTO& task : board.Tasks) {
            const auto mine = std::ranges::find(task.Participants, player, &vexa::TeamBoardTaskParticipantDTO::Id);
            const bool isClaimed = mine != task.Participants.end() && mine->RewardClaimed;
            if (task.Completed && !isClaimed) unclaimed.push_back(task.Id);
        }
        if (!board.Completed) break;  // the game doesn't offer the next board yet
        unclaimed.push_back(TeamRewardsDTO::ClaimOfBoard(b));
    }
    return unclaimed;
}

bool TeamBoards::SendRewardsOf(const vexa::TeamCollaborationDTO& boards, const std::string& team,
                               const std::string& player, std::int64_t now) {
    if (!HasWorked(player, boards)) return false;
    const std::vector<std::string> unclaimed = UnclaimedBy(player, boards);
    if (unclaimed.empty()) return false;
    // A mailbox ignores a second message about the same thing. But a week that came back from the shelf also ends a
    // second time, and then more rewards may be left. Their number is a part of `about`, so that the second message
    // isn't ignored then. The game pays only those of its rewards that the player hasn't got yet.
    const std::string about = team + "@" + std::to_string(boards.ResetDate) + "-" + std::to_string(unclaimed.size());
    vexa::PlayerMailboxMessageDTO message = _mail.MessageOf({"board", about}, now);
    message.TeamRewards = {boards.ResetDate, boards.TeamBoardTier, unclaimed};
    _mail.Put(player, message);
    return true;
}

int TeamBoards::CountMembers(const std::string& team) {
    const PeoplesTeam* madeUp = _people.TeamById(team);
    int counted = madeUp ? static_cast<int>(madeUp->Members.size()) : 0;

    // One person can register many accounts from his address, and these mustn't make the boards harder. So unranked
    // players don't count, and of the others only a few from each address (`home`). There is no such limit for the
    // address where the team was founded, and for members whose address isn't known.
    const auto founded = _database.Run("SELECT home FROM teams WHERE id = ?", {team});  // no row for a made-up team
    const std::string foundersHome = founded.empty() ? "" : founded[0][0];
    const auto homes = _database.Run(
        "SELECT home, count(*) FROM team_members WHERE team = ? AND player NOT IN (SELECT player FROM unranked) "
        "GROUP BY home",
        {team});
    for (const auto& row : homes) {
        const std::string& home = row[0];
        const int members = NumberIn<int>(row[1]);
        const bool hasLimit = !home.empty() && home != foundersHome;
        counted += hasLimit ? std::min(members, Caller::MostCounted) : members;
    }
    return counted;
}

int TeamBoards::TierFor(const std::string& team, std::int64_t start, const std::optional<Week>& last) {
    // BeginWeek has already put `last` on the shelf, beside the weeks before it.
    std::optional<Week> before;  // the latest week that lies before `start`
    for (const Week& week : Shelved(team))
        if (week.Start < start && (!before || week.Start > before->Start)) before = week;
    if (before) return TierAfter(team, *before);
    // The team has no week before `start`. So `last` is a later week, which was begun while the clock was ahead.
    if (last) return last->Tier;
    const PeoplesTeam* madeUp = _people.TeamById(team);
    return madeUp ? std::min(static_cast<int>(madeUp->Members.size()) / MembersPerTier, HighestTier) : 0;
}

int TeamBoards::TierAfter(const std::string& team, const Week& week) {
    const int cleared = Fill(team, week, LastSecondOf(week), ShelfKey(team, week.Start)).BoardsCleared;
    int tier = week.Tier;
    if (cleared == static_cast<int>(Boards)) ++tier;
    if (cleared == 0) --tier;
    return std::clamp(tier, 0, HighestTier);
}

std::vector<TeamBoards::Task> TeamBoards::TasksOf(std::int64_t weekStart) const {
    std::vector<Task> drawn = _tasks;
    // The first three tasks keep their places, as each board begins with one of them. All later tasks are shuffled,
    // differently in each week.
    engine::Random random(static_cast<std::uint64_t>(weekStart / WeekLength));
    for (std::size_t i = Boards; i + 1 < drawn.size(); ++i)
        std::swap(drawn[i], drawn[i + random.Range(0, static_cast<int>(drawn.size() - i))]);
    std::vector<Task> tasks;
    auto next = drawn.begin() + Boards;
    for (std::size_t board = 0; board < Boards; ++board) {
        tasks.push_back(drawn[board]);
        for (std::size_t i = 1; i < TasksOnBoard; ++i) tasks.push_back(*next++);
    }
    return tasks;
}

// Adds what the made-up members have done of a task until now. No reward waits for them. `share` is what is
// expected of each member.
static void AddMadeUpWork(vexa::TeamBoardTaskDTO& task, const PeoplesTeam& team, double share, std::int64_t weekStart,
                          std::int64_t now) {
    for (const Person* person : team.Members) {
        // Some do more than their part, some next to nothing. Together they nearly complete the task.
        const double part = 1.6 * person->Draw(task.Id + std::to_string(weekStart)) *
                            person->ProgressAt(now, weekStart, weekStart + WeekLength);
        if (const double done = std::floor(share * part); done > 0)
            task.Participants.push_back({.Id = person->Id, .RewardClaimed = true, .Amount = done});
    }
}

// Rounds a number down, and keeps only its first two digits: 322 becomes 320.
static int Rounded(long goal) {
    long unit = 1;
    while (goal >= 100 * unit) unit *= 10;
    return static_cast<int>(goal / unit * unit);
}

vexa::TeamCollaborationDTO TeamBoards::Fill(const std::string& team, const Week& week, std::int64_t now,
                                            const std::string& key) {
    vexa::TeamCollaborationDTO all;
    all.TeamBoardTier = week.Tier;
    all.ResetDate = week.Start + WeekLength;
    if (_tasks.size() < Boards * TasksOnBoard) return all;

    // The work of former members counts, too, but without their names: it is summed up in a row with an empty name.
    const auto work = _database.Run(
        "SELECT task, ifnull(m.player, '') AS member, sum(amount), max(claimed) FROM team_work w LEFT JOIN "
        "team_members m ON m.player = w.player AND m.team = ? WHERE w.team = ? GROUP BY task, member ORDER BY task, "
        "member",
        {team, key});
    const PeoplesTeam* madeUp = _people.TeamById(team);

    const auto fillTask = [&](const Task& asked, std::size_t board) {
        // What each member is expected to do: more on later boards and in higher tiers.
        const double share = asked.Amount * static_cast<double>(board + 1) * (1 + 0.5 * week.Tier);
        vexa::TeamBoardTaskDTO task;
        task.Id = asked.Id;
        task.Requirement = Rounded(std::lround(share * week.Members));
        for (const auto& row : work) {
            if (row[0] != task.Id) continue;
            const std::string& member = row[1];
            const double amount = NumberIn<double>(row[2]);
            const bool isClaimed = row[3] == "1";
            if (member.empty())
                task.Amount += amount;
            else
                task.Participants.push_back({member, isClaimed, amount});
        }
        if (madeUp) AddMadeUpWork(task, *madeUp, share, week.Start, now);
        for (const auto& participant : task.Participants) task.Amount += participant.Amount;
        task.Completed = task.Amount >= task.Requirement;
        return task;
    };

    const std::vector<Task> tasks = TasksOf(week.Start);
    for (std::size_t b = 0; b < Boards; ++b) {
        vexa::TeamBoardDTO& board = all.Boards.emplace_back();
        for (const auto& row : work)
            if (row[0] == TeamRewardsDTO::ClaimOfBoard(b) && !row[1].empty()) board.BoardClaimants.push_back(row[1]);
        for (std::size_t t = 0; t < TasksOnBoard; ++t) board.Tasks.push_back(fillTask(tasks[b * TasksOnBoard + t], b));
        board.Completed = std::ranges::all_of(board.Tasks, &vexa::TeamBoardTaskDTO::Completed);
        all.BoardsCleared += board.Completed;
    }
    const auto open = std::ranges::find(all.Boards, false, &vexa::TeamBoardDTO::Completed);
    all.ActiveBoardIndex = std::min(static_cast<int>(open - all.Boards.begin()), static_cast<int>(Boards) - 1);
    return all;
}

vexa::TeamCollaborationDTO TeamBoards::Of(const std::string& team, std::int64_t now) {
    return Fill(team, BeginWeek(team, now), now, team);
}

std::int64_t TeamBoards::MostRaces(const std::string& player, std::int64_t now) {
    const auto member = _database.Run("SELECT came FROM team_members WHERE player = ?", {player});
    // 0 for members who came before the server kept this time.
    const std::int64_t came = member.empty() ? now : NumberIn<std::int64_t>(member[0][0]);
    const std::int64_t monday = WeekOf(now);
    const std::int64_t countsFrom = std::clamp(came, monday, now);
    return (now - countsFrom) / vexa::Limits::ShortestRace + 1;
}

void TeamBoards::Count(const std::string& team, const std::string& player, std::int64_t joined,
                       const std::vector<vexa::TaskProgressUpdateDTO>& done, const std::string& id, std::int64_t now) {
    const vexa::TeamCollaborationDTO boards = Of(team, now);
    // Most members who come during the week are given the Monday before as `joined`, so that they can take part at
    // once. A player who has left another team this week is given a later date.
    const bool waitsForNextBoards = joined > WeekOf(now);
    if (waitsForNextBoards) return;
    _database.Transaction([&] {
        if (_requests.IsDone(player, id)) return;
        _requests.Remember(player, id);
        const std::int64_t mostRaces = MostRaces(player, now);
        for (const vexa::TeamBoardDTO& board : boards.Boards)
            for (const vexa::TeamBoardTaskDTO& task : board.Tasks) {
                // The first task of each board counts races, and nobody can have finished more than `mostRaces`. With
                // this limit, a made-up number doesn't clear a board.
                const bool countsRaces = task.Id == board.Tasks.front().Id;
                const std::int64_t most = countsRaces ? mostRaces : std::numeric_limits<std::int64_t>::max();
                for (const auto& update : done) {
                    if (update.Id != task.Id || !std::isfinite(update.Amount) || update.Amount <= 0) continue;
                    const auto amount = static_cast<std::int64_t>(std::min<double>(update.Amount, task.Requirement));
                    _database.Run(
                        "INSERT INTO team_work (team, task, player, amount) VALUES (?, ?, ?, min(?, ?)) "
                        "ON CONFLICT (team, task, player) DO UPDATE SET amount = min(amount + ?, ?)",
                        {team, task.Id, player, amount, most, amount, most});
                }
            }
    });
}

bool TeamBoards::ClaimTask(const std::string& team, const std::string& player, const std::string& task,
                           std::int64_t now) {
    const auto isCompleted = [&](const vexa::TeamBoardDTO& board) {
        const auto found = std::ranges::find(board.Tasks, task, &vexa::TeamBoardTaskDTO::Id);
        return found != board.Tasks.end() && found->Completed;
    };
    if (!std::ranges::any_of(Of(team, now).Boards, isCompleted)) return false;
    // The database wants each change of rows in a transaction, even a single statement.
    return _database.Transaction([&] {
        _database.Run(
            "INSERT INTO team_work (team, task, player, claimed) VALUES (?, ?, ?, 1) "
            "ON CONFLICT (team, task, player) DO UPDATE SET claimed = 1",
            {team, task, player});
        return true;
    });
}

bool TeamBoards::ClaimBoard(const std::string& team, const std::string& player, int board, std::int64_t now) {
    const auto boards = Of(team, now).Boards;
    const auto index = static_cast<std::size_t>(board);
    if (index >= boards.size() || !boards[index].Completed) return false;
    return _database.Transaction([&] {
        _database.Run("INSERT OR IGNORE INTO team_work (team, task, player, claimed) VALUES (?, ?, ?, 1)",
                      {team, TeamRewardsDTO::ClaimOfBoard(index), player});
        return true;
    });
}

bool TeamBoards::HasClaimed(const std::string& team, const std::string& player, std::int64_t now) {
    const auto claimed = _database.Run(
        "SELECT 1 FROM team_work JOIN team_weeks USING (team) WHERE team = ? AND start = ? AND player = ? "
        "AND claimed = 1",
        {team, WeekOf(now), player});
    return !claimed.empty();
}

// When a member leaves soon after he joined, what he has done doesn't count any more. TakeBack and Forget are
// called within a transaction.
void TeamBoards::TakeBack(const std::string& team, const std::string& player) {
    _database.Run("DELETE FROM team_work WHERE team = ? AND player = ?", {team, player});
}

void TeamBoards::Forget(const std::string& team) {
    for (const Week& week : Shelved(team)) Drop(ShelfKey(team, week.Start));
    Drop(team);
}

}  // namespace server
