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
static constexpr std::size_t WeeksShelved = 4;  // see ShelfKey
static constexpr int MembersPerTier = 8;        // a made-up team begins one tier higher for each 8 members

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

// After a wrong clock a week may come back: so the boards of the last weeks are shelved, under the team's id and the
// week's start.
static std::string ShelfKey(const std::string& team, std::int64_t start) { return team + "@" + std::to_string(start); }

std::vector<TeamBoards::Week> TeamBoards::Shelved(const std::string& team) {
    std::vector<Week> weeks;
    // 'A' follows '@', so these are all keys that begin with the team's id and an '@'.
    for (const auto& row :
         _database.Run("SELECT start, tier, members FROM team_weeks WHERE team > ? AND team < ? ORDER BY rowid DESC",
                       {team + "@", team + "A"}))
        weeks.push_back({NumberIn<std::int64_t>(row[0]), NumberIn<int>(row[1]), NumberIn<int>(row[2])});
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

int TeamBoards::TierAfter(const std::string& team, const Week& last) {
    const auto boards = Fill(team, last, last.Start + WeekLength - 1, ShelfKey(team, last.Start)).Boards;
    const auto cleared = std::ranges::count(boards, true, &vexa::TeamBoardDTO::Completed);
    const int step = cleared == static_cast<std::int64_t>(Boards) ? 1 : cleared == 0 ? -1 : 0;
    return std::clamp(last.Tier + step, 0, HighestTier);
}

std::optional<TeamBoards::Week> TeamBoards::LatestWeek(const std::string& team) {
    const auto row = _database.Run("SELECT start, tier, members FROM team_weeks WHERE team = ?", {team});
    if (row.empty()) return std::nullopt;
    return Week{NumberIn<std::int64_t>(row[0][0]), NumberIn<int>(row[0][1]), NumberIn<int>(row[0][2])};
}

static bool HasWorked(const std::string& player, const vexa::TeamCollaborationDTO& boards) {
    for (const vexa::TeamBoardDTO& board : boards.Boards)
        for (const vexa::TeamBoardTaskDTO& task : board.Tasks)
            for (const auto& participant : task.Participants)
                if (participant.Id == player && participant.Amount > 0) return true;
    return false;
}

// The rewards that a player could still take, board by board: the game pays a board after all of its tasks, and offers
// a board once the one before it is completed.
static std::vector<std::string> LeftBy(const std::string& player, const vexa::TeamCollaborationDTO& boards) {
    std::vector<std::string> left;
    for (std::size_t b = 0; b < boards.Boards.size(); ++b) {
        const vexa::TeamBoardDTO& board = boards.Boards[b];
        if (std::ranges::count(board.BoardClaimants, player) > 0) continue;
        for (const vexa::TeamBoardTaskDTO& task : board.Tasks) {
            const auto mine = std::ranges::find(task.Participants, player, &vexa::TeamBoardTaskParticipantDTO::Id);
            const bool isClaimed = mine != task.Participants.end() && mine->RewardClaimed;
            if (task.Completed && !isClaimed) left.push_back(task.Id);
        }
        if (!board.Completed) break;
        left.push_back(TeamRewardsDTO::OfBoard(b));
    }
    return left;
}

bool TeamBoards::SendRewardsOf(const vexa::TeamCollaborationDTO& boards, const std::string& team,
                               const std::string& player, std::int64_t now) {
    const std::vector<std::string> left =
        HasWorked(player, boards) ? LeftBy(player, boards) : std::vector<std::string>();
    if (left.empty()) return false;
    // After a clock that ran ahead, the same week may end twice, the second time with more rewards. Then another
    // message is sent, of which the game pays only what is new.
    const std::string about = team + "@" + std::to_string(boards.ResetDate) + "-" + std::to_string(left.size());
    vexa::PlayerMailboxMessageDTO message = _mail.MessageOf({"board", about}, now);
    message.TeamRewards = {boards.ResetDate, boards.TeamBoardTier, left};
    _mail.Put(player, message);
    return true;
}

bool TeamBoards::SendRewards(const std::string& team, const std::string& player, std::int64_t now) {
    const std::optional<Week> week = LatestWeek(team);
    return week && SendRewardsOf(Fill(team, *week, now, team), team, player, now);
}

void TeamBoards::EndWeek(const std::string& team, const Week& last, std::int64_t now) {
    const auto boards = Fill(team, last, last.Start + WeekLength - 1, team);
    for (const auto& row :
         _database.Run("SELECT player FROM team_members WHERE team = ? AND joined <= ?", {team, last.Start}))
        SendRewardsOf(boards, team, row[0], now);
}

TeamBoards::Week TeamBoards::BeginWeek(const std::string& team, std::int64_t now) {
    const std::int64_t start = WeekOf(now);
    if (const auto known = LatestWeek(team); known && known->Start == start) return *known;
    return _database.Transaction([&] {
        const std::optional<Week> last = LatestWeek(team);
        if (last && last->Start == start) return *last;  // another caller was faster
        if (last && last->Start < start) EndWeek(team, *last, now);
        if (last) Move(team, ShelfKey(team, last->Start));
        // The clock may have run ahead and come back: then this week has begun before, and its boards are shelved.
        Move(ShelfKey(team, start), team);
        if (const auto back = LatestWeek(team)) return *back;
        const Week next{start, TierFor(team, start, last), std::max(CountMembers(team), 1)};
        const std::vector<Week> shelved = Shelved(team);
        for (std::size_t i = WeeksShelved; i < shelved.size(); ++i) Drop(ShelfKey(team, shelved[i].Start));
        _database.Run("INSERT INTO team_weeks (team, start, tier, members) VALUES (?, ?, ?, ?)",
                      {team, next.Start, next.Tier, next.Members});
        return next;
    });
}

int TeamBoards::CountMembers(const std::string& team) {
    // Made-up accounts mustn't make the boards harder: of each address only a few members count, unless it is this
    // machine's or the team was founded there.
    const auto players = _database.Run(
        "SELECT ifnull(sum(min(count, CASE WHEN home IN ('', (SELECT home FROM teams WHERE id = ?)) THEN count "
        "ELSE ? END)), 0) FROM (SELECT home, count(*) AS count FROM team_members WHERE team = ? AND player NOT IN "
        "(SELECT player FROM unranked) GROUP BY home)",
        {team, Caller::MostCounted, team});
    const PeoplesTeam* madeUp = _people.TeamById(team);
    return NumberIn<int>(players[0][0]) + (madeUp ? static_cast<int>(madeUp->Members.size()) : 0);
}

int TeamBoards::TierFor(const std::string& team, std::int64_t start, const std::optional<Week>& last) {
    std::optional<Week> before;
    for (const Week& week : Shelved(team))
        if (week.Start < start && (!before || week.Start > before->Start)) before = week;
    if (before) return TierAfter(team, *before);
    if (last) return last->Tier;  // of a later week, begun while the clock ran ahead
    const PeoplesTeam* madeUp = _people.TeamById(team);
    return madeUp ? std::min(static_cast<int>(madeUp->Members.size()) / MembersPerTier, HighestTier) : 0;
}

// Rounds down to two digits and noughts: 320, not 322.
static int Rounded(long goal) {
    long unit = 1;
    while (goal >= 100 * unit) unit *= 10;
    return static_cast<int>(goal / unit * unit);
}

std::vector<TeamBoards::Task> TeamBoards::TasksOf(std::int64_t week) const {
    std::vector<Task> drawn = _tasks;
    // The first tasks count races, one for each board. Shuffles the others, in each week in another way.
    engine::Random random(static_cast<std::uint64_t>(week / WeekLength));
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

// Adds what the made-up members have done of a task until now. `share` is what is expected of each member.
static void AddMadeUpWork(vexa::TeamBoardTaskDTO& task, const PeoplesTeam& team, double share, std::int64_t week,
                          std::int64_t now) {
    for (const Person* person : team.Members) {
        // Some do more than their part, some next to nothing. Together they nearly complete the task.
        const double part =
            1.6 * person->Draw(task.Id + std::to_string(week)) * person->ProgressAt(now, week, week + WeekLength);
        if (const double done = std::floor(share * part); done > 0)
            task.Participants.push_back({.Id = person->Id, .RewardClaimed = true, .Amount = done});
    }
}

vexa::TeamCollaborationDTO TeamBoards::Fill(const std::string& team, const Week& week, std::int64_t now,
                                            const std::string& key) {
    vexa::TeamCollaborationDTO all;
    all.TeamBoardTier = week.Tier;
    all.ResetDate = week.Start + WeekLength;
    if (_tasks.size() < Boards * TasksOnBoard) return all;
    const std::vector<Task> tasks = TasksOf(week.Start);
    const PeoplesTeam* madeUp = _people.TeamById(team);
    // The work of former members counts, too, but without their names: it is summed up in a row with an empty name.
    const auto work = _database.Run(
        "SELECT task, ifnull(m.player, '') AS member, sum(amount), max(claimed) FROM team_work w LEFT JOIN "
        "team_members m ON m.player = w.player AND m.team = ? WHERE w.team = ? GROUP BY task, member ORDER BY task, "
        "member",
        {team, key});
    for (std::size_t b = 0; b < Boards; ++b) {
        vexa::TeamBoardDTO& board = all.Boards.emplace_back();
        for (const auto& row : work)
            if (row[0] == TeamRewardsDTO::OfBoard(b) && !row[1].empty()) board.BoardClaimants.push_back(row[1]);
        board.Completed = true;
        for (std::size_t t = 0; t < TasksOnBoard; ++t) {
            const Task& asked = tasks[b * TasksOnBoard + t];
            // What each member is expected to do: more on later boards and in higher tiers.
            const double share = asked.Amount * static_cast<double>(b + 1) * (1 + 0.5 * week.Tier);
            vexa::TeamBoardTaskDTO& task = board.Tasks.emplace_back();
            task.Id = asked.Id;
            task.Requirement = Rounded(std::lround(share * week.Members));
            for (const auto& row : work) {
                if (row[0] != task.Id) continue;
                if (row[1].empty())
                    task.Amount += NumberIn<double>(row[2]);
                else
                    task.Participants.push_back({row[1], row[3] == "1", NumberIn<double>(row[2])});
            }
            if (madeUp) AddMadeUpWork(task, *madeUp, share, week.Start, now);
            for (const auto& participant : task.Participants) task.Amount += participant.Amount;
            task.Completed = task.Amount >= task.Requirement;
            board.Completed = board.Completed && task.Completed;
        }
        all.BoardsCleared += board.Completed;
    }
    const auto open = std::ranges::find(all.Boards, false, &vexa::TeamBoardDTO::Completed);
    all.ActiveBoardIndex = std::min(static_cast<int>(open - all.Boards.begin()), static_cast<int>(Boards) - 1);
    return all;
}

vexa::TeamCollaborationDTO TeamBoards::Of(const std::string& team, std::int64_t now) {
    return Fill(team, BeginWeek(team, now), now, team);
}

void TeamBoards::Count(const std::string& team, const std::string& player, std::int64_t joined,
                       const std::vector<vexa::TaskProgressUpdateDTO>& done, const std::string& id, std::int64_t now) {
    const vexa::TeamCollaborationDTO boards = Of(team, now);
    // `joined` is when a member begins to count: mostly the Monday before he came.
    if (joined > WeekOf(now)) return;  // his work counts from next week on
    _database.Transaction([&] {
        if (_requests.IsDone(player, id)) return;
        _requests.Remember(player, id);
        // The first task of each board counts races, and a member can't have finished more than there was time for
        // since he came: so nobody clears a board with a made-up number.
        const auto member = _database.Run("SELECT came FROM team_members WHERE player = ?", {player});
        const std::int64_t came = member.empty() ? now : NumberIn<std::int64_t>(member[0][0]);
        // Founders, and members of an earlier version, have a 0 there: as if they had been here since 1970, which sets
        // them no limit.
        const std::int64_t since = came == 0 ? 0 : std::clamp(came, WeekOf(now), now);
        const std::int64_t mostRaces = (now - since) / vexa::Limits::ShortestRace + 1;
        for (const vexa::TeamBoardDTO& board : boards.Boards)
            for (const vexa::TeamBoardTaskDTO& task : board.Tasks)
                for (const auto& update : done) {
                    if (update.Id != task.Id || !std::isfinite(update.Amount) || update.Amount <= 0) continue;
                    const auto amount = static_cast<std::int64_t>(std::min<double>(update.Amount, task.Requirement));
                    const bool isOfRaces = task.Id == board.Tasks.front().Id;
                    const std::int64_t most = isOfRaces ? mostRaces : std::numeric_limits<std::int64_t>::max();
                    _database.Run(
                        "INSERT INTO team_work (team, task, player, amount) VALUES (?, ?, ?, min(?, ?)) "
                        "ON CONFLICT (team, task, player) DO UPDATE SET amount = min(amount + ?, ?)",
                        {team, task.Id, player, amount, most, amount, most});
                }
    });
}

bool TeamBoards::ClaimTask(const std::string& team, const std::string& player, const std::string& task,
                           std::int64_t now) {
    for (const vexa::TeamBoardDTO& board : Of(team, now).Boards)
        for (const vexa::TeamBoardTaskDTO& each : board.Tasks)
            if (each.Id == task && each.Completed)
                return _database.Transaction([&] {
                    _database.Run(
                        "INSERT INTO team_work (team, task, player, claimed) VALUES (?, ?, ?, 1) "
                        "ON CONFLICT (team, task, player) DO UPDATE SET claimed = 1",
                        {team, task, player});
                    return true;
                });
    return false;
}

bool TeamBoards::ClaimBoard(const std::string& team, const std::string& player, int board, std::int64_t now) {
    const auto boards = Of(team, now).Boards;
    const auto index = static_cast<std::size_t>(board);
    if (index >= boards.size() || !boards[index].Completed) return false;
    return _database.Transaction([&] {
        _database.Run("INSERT OR IGNORE INTO team_work (team, task, player, claimed) VALUES (?, ?, ?, 1)",
                      {team, TeamRewardsDTO::OfBoard(index), player});
        return true;
    });
}

bool TeamBoards::HasClaimed(const std::string& team, const std::string& player, std::int64_t now) {
    return !_database
                .Run(
                    "SELECT 1 FROM team_work JOIN team_weeks USING (team) WHERE team = ? AND start = ? AND player = ? "
                    "AND claimed = 1",
                    {team, WeekOf(now), player})
                .empty();
}

void TeamBoards::TakeBack(const std::string& team, const std::string& player) {
    _database.Run("DELETE FROM team_work WHERE team = ? AND player = ?", {team, player});
}

void TeamBoards::Forget(const std::string& team) {
    for (const Week& week : Shelved(team)) Drop(ShelfKey(team, week.Start));
    Drop(team);
}

}  // namespace server
