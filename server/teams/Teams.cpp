#include "server/teams/Teams.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/text/OneLine.h"
#include "protocol/RecordWords.h"
#include "server/Caller.h"
#include "server/Clock.h"
#include "server/Names.h"
#include "server/teams/TeamTables.h"

namespace server {

using engine::Json;
using vexa::ChatEventType, vexa::RecordWords, vexa::TeamAccess, vexa::TeamDTO, vexa::TeamRoles;

static constexpr std::size_t LongestDescription = 800, LongestCode = 64;  // bytes
static constexpr int HighestRequirement = 1000000;
// Requests to join one team. When there are more, the address with the most loses its oldest one.
static constexpr int MostRequests = 3 * Teams::Capacity;

Teams::Teams(Database& database, const People& people, Mail& mail)
    : Lists(database, people),
      Chat(database, people),
      Boards(database, people, mail),
      _database(database),
      _cards(database),
      _people(people) {
    MakeTeamTables(database);
    MendDates(Clock::Now());
}

// A clock that once ran ahead may have left dates in the future. Until these, members couldn't work on their boards,
// and chats would stay silent.
void Teams::MendDates(std::int64_t now) {
    _database.Transaction([&] {
        _database.Run("UPDATE team_members SET joined = ? WHERE joined > ?", {TeamBoards::WeekOf(now), now});
        _database.Run("UPDATE team_members SET came = ? WHERE came > ?", {now, now});
        _database.Run("DELETE FROM team_leavers WHERE time > ?", {now});
        Chat.MendDates(now);
    });
}

std::string Teams::Of(const std::string& player) {
    const auto row = _database.Run("SELECT team FROM team_members WHERE player = ?", {player});
    return row.empty() ? "" : row[0][0];
}

std::unordered_map<std::string, std::string> Teams::NamesByPlayer() {
    std::unordered_map<std::string, std::string> names;
    for (const auto& row : _database.Run("SELECT player, team, ifnull(name, '') FROM team_members LEFT JOIN teams ON "
                                         "id = team WHERE player NOT IN (SELECT player FROM unranked)")) {
        const PeoplesTeam* madeUp = _people.TeamById(row[1]);
        names[row[0]] = madeUp ? madeUp->Name : row[2];
    }
    return names;
}

// A new week begins with sending what was left on the last boards.
void Teams::SendRewards(const std::string& player, std::int64_t now) {
    if (const std::string team = Of(player); !team.empty()) Boards.BeginWeek(team, now);
}

void Teams::WriteLink(const std::string& player, Json& link) {
    static constexpr const char *TeamId = "TID", *TeamName = "TN";  // in a PlayerTeamInformation
    const std::string team = Of(player);
    link.Set(TeamId, team);
    link.Set(TeamName, Lists.NameOf(team));
}

std::optional<std::int64_t> Teams::JoinedAt(const std::string& player, const std::string& team) {
    const auto row = _database.Run("SELECT joined FROM team_members WHERE player = ? AND team = ?", {player, team});
    return row.empty() ? std::nullopt : std::optional(NumberIn<std::int64_t>(row[0][0]));
}

std::optional<TeamRoles> Teams::RoleOf(const std::string& player, const std::string& team) {
    const auto row = _database.Run("SELECT role FROM team_members WHERE player = ? AND team = ?", {player, team});
    return row.empty() ? std::nullopt : std::optional(static_cast<TeamRoles>(NumberIn<int>(row[0][0])));
}

bool Teams::Leads(const std::string& player, const std::string& team) {
    const auto role = RoleOf(player, team);
    return role == TeamRoles::Leader || role == TeamRoles::Admin;
}

std::optional<TeamDTO> Teams::Find(const std::string& team, std::int64_t now) {
    std::optional<TeamDTO> record = Lists.Record(team, now);
    if (!record) return std::nullopt;
    record->TeamMembersExpanded = Lists.MembersOf(team, now);
    record->TeamCollaboration = Boards.Of(team, now);
    auto& requests = record->TeamMemberRequests.emplace();
    // First one request from each address, then the second ones: nobody is hidden among names that somebody makes up.
    for (const auto& row : _database.Run("SELECT p.id, p.name, p.trophies FROM team_guests g JOIN players p "
                                         "ON p.id = g.player WHERE g.team = ? AND g.invited = 0 ORDER BY "
                                         "row_number() OVER (PARTITION BY g.home ORDER BY g.rowid), g.rowid",
                                         {team}))
        requests.push_back({row[0], row[1], NumberIn<int>(row[2])});
    return record;
}

TeamDTO Teams::Clean(TeamDTO wish) {
    wish.TeamName = CleanName(wish.TeamName);
    wish.TeamDescription = engine::OneLine(wish.TeamDescription);
    return wish;
}

bool Teams::IsSound(const TeamDTO& wish) {
    return !wish.TeamName.empty() && wish.TeamDescription.size() <= LongestDescription &&
           wish.TeamEmblem.size() <= LongestCode && wish.TeamSetup.TrophyRequirement >= 0 &&
           wish.TeamSetup.TrophyRequirement <= HighestRequirement && wish.TeamSetup.AccessLevel >= TeamAccess::Open &&
           wish.TeamSetup.AccessLevel <= TeamAccess::Invite;
}

// The date from which a new member counts for his team's boards. After leaving another team this week he has to wait
// for the next boards; everybody else counts as a member since Monday.
static std::int64_t DateOfJoining(Database& database, const std::string& player, std::int64_t now) {
    const std::int64_t week = TeamBoards::WeekOf(now);
    const auto left = database.Run("SELECT time FROM team_leavers WHERE player = ? AND time >= ?", {player, week});
    return left.empty() ? week : now;
}

std::string Teams::Create(const std::string& player, const TeamDTO& sent, std::int64_t now) {
    const TeamDTO wish = Clean(sent);
    if (!IsSound(wish)) return "";
    return _database.Transaction([&]() -> std::string {
        // Made-up teams have ids of another form.
        const std::string own = Of(player), id = engine::IsGuid(wish._id) ? wish._id : engine::NewGuid();
        if (own == id) return id;  // the player asks again, because the answer got lost
        if (!own.empty() || !_database.Run("SELECT 1 FROM teams WHERE id = ?", {id}).empty()) return "";
        const auto country = _database.Run("SELECT ifnull(country, '') FROM players WHERE id = ?", {player});
        _database.Run(
            "INSERT INTO teams (id, name, description, country, emblem, access, need, home) "
            "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
            {id, wish.TeamName, wish.TeamDescription, country.empty() ? "" : country[0][0], wish.TeamEmblem,
             static_cast<int>(wish.TeamSetup.AccessLevel), wish.TeamSetup.TrophyRequirement, Caller::Home()});
        _database.Run("INSERT INTO team_members (player, team, role, joined) VALUES (?, ?, ?, ?)",
                      {player, id, static_cast<int>(TeamRoles::Leader), DateOfJoining(_database, player, now)});
        Chat.NoteEvent(id, player, ChatEventType::JOIN, now);
        return id;
    });
}

// The table team_guests holds invitations (invited = 1) and requests to join (invited = 0).
bool Teams::IsInvited(const std::string& player, const std::string& team) {
    return !_database.Run("SELECT 1 FROM team_guests WHERE team = ? AND player = ? AND invited = 1", {team, player})
                .empty();
}

bool Teams::HasAsked(const std::string& player, const std::string& team) {
    return !_database.Run("SELECT 1 FROM team_guests WHERE team = ? AND player = ? AND invited = 0", {team, player})
                .empty();
}

bool Teams::HasRoomFor(const std::string& player, const std::string& team, std::int64_t now) {
    const std::optional<TeamDTO> record = Lists.Record(team, now);
    const auto trophies = _database.Run("SELECT ifnull(trophies, 0) FROM players WHERE id = ?", {player});
    return record && Of(player).empty() && record->TeamMembers.size() < Capacity && !trophies.empty() &&
           NumberIn<int>(trophies[0][0]) >= record->TeamSetup.TrophyRequirement;
}

bool Teams::Admit(const std::string& player, const std::string& team, std::int64_t now) {
    if (!HasRoomFor(player, team, now)) return false;
    // The new member counts for his own address, not for that of the leader who takes him in.
    const auto asked =
        _database.Run("SELECT home FROM team_guests WHERE team = ? AND player = ? AND invited = 0", {team, player});
    _database.Run("INSERT INTO team_members (player, team, role, joined, home, came) VALUES (?, ?, ?, ?, ?, ?)",
                  {player, team, static_cast<int>(TeamRoles::Member), DateOfJoining(_database, player, now),
                   asked.empty() ? Caller::Home() : asked[0][0], now});
    _database.Run("DELETE FROM team_guests WHERE player = ?", {player});
    Chat.NoteEvent(team, player, ChatEventType::JOIN, now);
    return true;
}

// One address may have as many members in a team as places are free, and at least five: a family. From the address
// where the team was founded all may join: a school fills its own teams. False, too, after several members from the
// address were sent away.
bool Teams::IsOpenFrom(const std::string& home, const std::string& team, std::int64_t now) {
    constexpr std::size_t Family = 5;
    const auto record = Lists.Record(team, now);
    if (home.empty() || !record) return true;  // Admit declines a team that doesn't exist
    const auto there = _database.Run(
        "SELECT count(*) FROM team_members m LEFT JOIN teams t ON t.id = m.team WHERE m.team = ? AND m.home = ? AND "
        "t.home IS NOT ?",
        {team, home, home});
    const std::size_t taken = record->TeamMembers.size(), free = Capacity - std::min<std::size_t>(taken, Capacity);
    return NumberIn<std::size_t>(there[0][0]) < std::max(free, Family) && !_removed.IsFull(team + " " + home, now);
}

bool Teams::Join(const std::string& player, const std::string& team, std::int64_t now) {
    return _database.Transaction([&] {
        // Made-up teams aren't in this table: all of them are open.
        const auto closed = _database.Run("SELECT 1 FROM teams WHERE id = ? AND access != ?",
                                          {team, static_cast<int>(TeamAccess::Open)});
        const bool isOpen = closed.empty() && IsOpenFrom(Caller::Home(), team, now);
        return (isOpen || IsInvited(player, team)) && Admit(player, team, now);
    });
}

void Teams::Remove(const std::string& player, const std::string& team, ChatEventType how, std::int64_t now) {
    const auto role = RoleOf(player, team);
    const std::int64_t joined = JoinedAt(player, team).value_or(now);
    const bool isSent = joined <= TeamBoards::WeekOf(now) && Boards.SendRewards(team, player, now);
    const bool hasGained = isSent || Boards.HasClaimed(team, player, now);
    // A member of less than two weeks may have reported made-up progress: his progress leaves with him.
    if (joined >= TeamBoards::WeekOf(now - 7 * 86400)) Boards.TakeBack(team, player);
    _database.Run("DELETE FROM team_members WHERE player = ?", {player});
    // A member that was sent away without a reward may still work on another team's boards this week: no leader can
    // take that from players by letting them in and sending them away.
    if (how != ChatEventType::KICK || hasGained)
        _database.Run("INSERT OR REPLACE INTO team_leavers (player, time) VALUES (?, ?)", {player, now});
    // `joined` is rounded to Monday, and `came` is missing for older members: the order of the rows tells who is
    // oldest.
    const auto next =
        _database.Run("SELECT player FROM team_members WHERE team = ? ORDER BY role, rowid LIMIT 1", {team});
    if (next.empty() && !_people.TeamById(team)) {  // nobody is left
        _database.Run("DELETE FROM teams WHERE id = ?", {team});
        _database.Run("DELETE FROM team_guests WHERE team = ?", {team});
        Chat.Forget(team);
        Boards.Forget(team);
        return;
    }
    Chat.NoteEvent(team, player, how, now);
    if (role == TeamRoles::Leader && !next.empty())
        _database.Run("UPDATE team_members SET role = ? WHERE player = ?",
                      {static_cast<int>(TeamRoles::Leader), next[0][0]});
}

bool Teams::Leave(const std::string& player, const std::string& team, std::int64_t now) {
    SendRewards(player, now);  // of last week's boards, if nobody has looked at the new ones yet
    return _database.Transaction([&] {
        if (!RoleOf(player, team)) return false;
        Remove(player, team, ChatEventType::LEAVE, now);
        return true;
    });
}

bool Teams::Kick(const std::string& player, const std::string& team, const std::vector<std::string>& members,
                 std::int64_t now) {
    SendRewards(player, now);  // of last week's boards, as in Leave
    return _database.Transaction([&] {
        if (!Leads(player, team)) return false;
        const bool isAdmin = RoleOf(player, team) == TeamRoles::Admin;
        for (const std::string& member : members) {
            const auto role = RoleOf(member, team);
            if (!role || member == player || *role == TeamRoles::Leader) return false;
            // An admin removes plain members, and other admins only if they haven't played for long.
            if (isAdmin && *role == TeamRoles::Admin && !IsInactive(member, now)) return false;
        }
        for (const std::string& member : members) {
            const auto home =
                _database.Run("SELECT home FROM team_members WHERE player = ? AND team = ?", {member, team});
            if (home.empty()) continue;  // this member was named twice
            // Several removals close the team to new members from that address. Idle members don't count, nor do those
            // who share the address of `player`.
            if (home[0][0] != Caller::Home() && !IsInactive(member, now)) _removed.Take(team + " " + home[0][0], now);
            Remove(member, team, ChatEventType::KICK, now);
        }
        return true;
    });
}

bool Teams::IsInactive(const std::string& player, std::int64_t now) {
    // Seconds. The game chooses idle members by its own clock, which may be up to a day ahead.
    constexpr std::int64_t Long = 14 * 86400, Tolerance = 86400;
    const Json card = _cards.Of(player);
    return !card.IsNull() && card[RecordWords::Account][RecordWords::LastLogin].AsInt() < now - Long + Tolerance;
}

bool Teams::ChangeRole(const std::string& player, const std::string& team, const std::string& member, TeamRoles role) {
    return _database.Transaction([&] {
        const bool isSound = role == TeamRoles::Admin || role == TeamRoles::Member;
        if (!isSound || RoleOf(player, team) != TeamRoles::Leader || member == player || !RoleOf(member, team))
            return false;
        _database.Run("UPDATE team_members SET role = ? WHERE player = ?", {static_cast<int>(role), member});
        return true;
    });
}

bool Teams::Change(const std::string& player, const TeamDTO& sent) {
    const TeamDTO wish = Clean(sent);
    if (!IsSound(wish)) return false;
    return _database.Transaction([&] {
        if (RoleOf(player, wish._id) != TeamRoles::Leader) return false;
        _database.Run("UPDATE teams SET name = ?, description = ?, emblem = ?, access = ?, need = ? WHERE id = ?",
                      {wish.TeamName, wish.TeamDescription, wish.TeamEmblem,
                       static_cast<int>(wish.TeamSetup.AccessLevel), wish.TeamSetup.TrophyRequirement, wish._id});
        return true;
    });
}

bool Teams::Invite(const std::string& player, const std::string& team, const std::string& invited, std::int64_t now) {
    return _database.Transaction([&] {
        if (!Leads(player, team)) return false;
        if (HasAsked(invited, team)) return Admit(invited, team, now);
        if (!HasRoomFor(invited, team, now)) return false;
        _database.Run("INSERT OR REPLACE INTO team_guests (team, player, invited) VALUES (?, ?, 1)", {team, invited});
        return true;
    });
}

bool Teams::Apply(const std::string& player, const std::string& team, std::int64_t now) {
    return _database.Transaction([&] {
        if (IsInvited(player, team)) return Admit(player, team, now);
        const auto row = _database.Run("SELECT access FROM teams WHERE id = ?", {team});
        const bool isAsked = !row.empty() && static_cast<TeamAccess>(NumberIn<int>(row[0][0])) == TeamAccess::Request;
        if (!isAsked || !HasRoomFor(player, team, now)) return false;
        _database.Run("INSERT OR IGNORE INTO team_guests (team, player, invited, home) VALUES (?, ?, 0, ?)",
                      {team, player, Caller::Home()});
        const auto all = _database.Run("SELECT count(*) FROM team_guests WHERE team = ? AND invited = 0", {team});
        if (NumberIn<int>(all[0][0]) > MostRequests)
            _database.Run(
                "DELETE FROM team_guests WHERE rowid = (SELECT min(rowid) FROM team_guests WHERE team = ? AND invited "
                "= 0 GROUP BY home ORDER BY count(*) DESC LIMIT 1)",
                {team});
        return true;
    });
}

bool Teams::Decline(const std::string& player, const std::string& team, const std::string& declined) {
    return _database.Transaction([&] {
        if (!Leads(player, team)) return false;
        _database.Run("DELETE FROM team_guests WHERE team = ? AND player = ?", {team, declined});
        return true;
    });
}

}  // namespace server
