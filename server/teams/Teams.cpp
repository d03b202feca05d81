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

// Players create teams, join open ones, are invited or ask to be taken in. A team works on boards, which pay its
// members; new boards come every Monday. The people whom the server makes up have teams, too: these take players in,
// but have no row in the table `teams`.
//
// `home` is the network address from which a player calls. One person can make up many players at his address, so some
// rules count how many players have the same address.
//
// A member has two dates. `came` is when he came into the team. `joined` is the date from which he counts for the
// team's boards: see DateOfJoining.

static constexpr std::size_t LongestDescription = 800, LongestEmblem = 64;  // bytes
static constexpr int HighestRequirement = 1000000;
static constexpr int MostRequests = 3 * Teams::Capacity;  // to join one team

Teams::Teams(Database& database, const People& people, Mail& mail)
    : Lists(database, people),
      Chat(database, people),
      Boards(database, people, mail),
      _database(database),
      _cards(database),
      _people(people) {
    MakeTeamTables(database);
    FollowClock();
    // A connected game asks for chat lines that are newer than its last one. If the dates were set back meanwhile, it
    // would miss new lines. So the dates are mended only here, before any game connects.
    _database.Transaction([this] { Chat.MendDates(Clock::Now()); });
}

// A clock that once ran ahead may have left dates in the future. Until such a date, a member couldn't work on his
// boards.
void Teams::FollowClock() {
    const std::int64_t now = Clock::Now();
    _database.Transaction([&] {
        _database.Run("UPDATE team_members SET joined = ? WHERE joined > ?", {TeamBoards::WeekOf(now), now});
        _database.Run("UPDATE team_members SET came = ? WHERE came > ?", {now, now});
        _database.Run("DELETE FROM team_leavers WHERE time > ?", {now});
    });
}

std::string Teams::Of(const std::string& player) {
    const auto row = _database.Run("SELECT team FROM team_members WHERE player = ?", {player});
    return row.empty() ? "" : row[0][0];
}

// The table `unranked` lists the players that no ranking shows.
std::unordered_map<std::string, std::string> Teams::NamesByPlayer() {
    std::unordered_map<std::string, std::string> names;
    for (const auto& row : _database.Run("SELECT player, team, ifnull(name, '') FROM team_members LEFT JOIN teams ON "
                                         "id = team WHERE player NOT IN (SELECT player FROM unranked)")) {
        const PeoplesTeam* madeUp = _people.TeamById(row[1]);
        names[row[0]] = madeUp ? madeUp->Name : row[2];
    }
    return names;
}

// If a new week has begun, all members of the player's team get what they didn't take from the last boards.
void Teams::SendPastRewards(const std::string& player, std::int64_t now) {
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

std::int64_t Teams::LastLeft(const std::string& player) {
    const auto row = _database.Run("SELECT time FROM team_leavers WHERE player = ?", {player});
    return row.empty() ? 0 : NumberIn<std::int64_t>(row[0][0]);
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
    // The list begins with the oldest request from each address. Then comes the second request from each address, and
    // so on. So a person who makes up many players can't push the requests of everybody else to the end.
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
    const bool areTextsSound = !wish.TeamName.empty() && wish.TeamDescription.size() <= LongestDescription &&
                               wish.TeamEmblem.size() <= LongestEmblem;
    const int trophies = wish.TeamSetup.TrophyRequirement;
    const TeamAccess access = wish.TeamSetup.AccessLevel;
    return areTextsSound && trophies >= 0 && trophies <= HighestRequirement && access >= TeamAccess::Open &&
           access <= TeamAccess::Invite;
}

// A new member counts from this week's Monday, so that he can work on the present boards. A player who has left another
// team this week counts only from now, and must wait for the next boards.
static std::int64_t DateOfJoining(Database& database, const std::string& player, std::int64_t now) {
    const std::int64_t week = TeamBoards::WeekOf(now);
    const auto left = database.Run("SELECT time FROM team_leavers WHERE player = ? AND time >= ?", {player, week});
    const bool hasLeftThisWeek = !left.empty();
    return hasLeftThisWeek ? now : week;
}

std::string Teams::Create(const std::string& player, const TeamDTO& sent, std::int64_t now) {
    const TeamDTO wish = Clean(sent);
    if (!IsSound(wish)) return "";
    return _database.Transaction([&]() -> std::string {
        // The game may choose the new team's id. Only a GUID is accepted: the ids of made-up teams are no GUIDs, so
        // nobody can take one of those.
        const std::string id = engine::IsGuid(wish._id) ? wish._id : engine::NewGuid();
        const std::string own = Of(player);
        if (own == id) return id;  // he asks again, because the answer got lost
        const bool isTaken = !_database.Run("SELECT 1 FROM teams WHERE id = ?", {id}).empty();
        if (!own.empty() || isTaken) return "";
        const auto country = _database.Run("SELECT ifnull(country, '') FROM players WHERE id = ?", {player});
        _database.Run(
            "INSERT INTO teams (id, name, description, country, emblem, access, need, home) "
            "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
            {id, wish.TeamName, wish.TeamDescription, country.empty() ? "" : country[0][0], wish.TeamEmblem,
             static_cast<int>(wish.TeamSetup.AccessLevel), wish.TeamSetup.TrophyRequirement, Caller::AddressHash()});
        // The founder's row needs no `home`: any number of members may come from his address.
        _database.Run("INSERT INTO team_members (player, team, role, joined, came) VALUES (?, ?, ?, ?, ?)",
                      {player, id, static_cast<int>(TeamRoles::Leader), DateOfJoining(_database, player, now), now});
        _database.Run("DELETE FROM team_guests WHERE player = ?", {player});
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
    if (!record || record->TeamMembers.size() >= Capacity) return false;
    const bool hasTeam = !Of(player).empty();
    if (hasTeam) return false;
    const auto trophies = _database.Run("SELECT ifnull(trophies, 0) FROM players WHERE id = ?", {player});
    return !trophies.empty() && NumberIn<int>(trophies[0][0]) >= record->TeamSetup.TrophyRequirement;
}

bool Teams::Admit(const std::string& player, const std::string& team, std::int64_t now) {
    if (!HasRoomFor(player, team, now)) return false;
    // A player who has asked to join is let in by a leader's call. So his own address is taken from his request.
    const auto asked =
        _database.Run("SELECT home FROM team_guests WHERE team = ? AND player = ? AND invited = 0", {team, player});
    const std::string home = asked.empty() ? Caller::AddressHash() : asked[0][0];
    _database.Run(
        "INSERT INTO team_members (player, team, role, joined, home, came) VALUES (?, ?, ?, ?, ?, ?)",
        {player, team, static_cast<int>(TeamRoles::Member), DateOfJoining(_database, player, now), home, now});
    _database.Run("DELETE FROM team_guests WHERE player = ?", {player});
    Chat.NoteEvent(team, player, ChatEventType::JOIN, now);
    return true;
}

bool Teams::IsOpenFrom(const std::string& home, const std::string& team, std::int64_t now) {
    const auto record = Lists.Record(team, now);
    if (!record) return true;       // Admit declines a team that doesn't exist
    if (home.empty()) return true;  // the player's address isn't known

    const bool hasRemovedMany = _removed.IsFull(team + " " + home, now);  // members from this address: see Kick
    if (hasRemovedMany) return false;
    // From the address where the team was founded all may join: a school fills its own teams.
    const bool isFoundersAddress =
        !_database.Run("SELECT 1 FROM teams WHERE id = ? AND home = ?", {team, home}).empty();
    if (isFoundersAddress) return true;
    // Any other address must leave places to others, so that nobody fills a team with players that he makes up.
    constexpr std::size_t Family = 5;  // so many may always join from one address
    const auto counted = _database.Run("SELECT count(*) FROM team_members WHERE team = ? AND home = ?", {team, home});
    const auto fromThisAddress = NumberIn<std::size_t>(counted[0][0]);
    const std::size_t freePlaces = Capacity - std::min<std::size_t>(record->TeamMembers.size(), Capacity);
    const bool leavesPlaces = fromThisAddress < freePlaces;
    return leavesPlaces || fromThisAddress < Family;
}

bool Teams::Join(const std::string& player, const std::string& team, std::int64_t now) {
    return _database.Transaction([&] {
        // Made-up teams have no row here, and all of them are open.
        const auto closed = _database.Run("SELECT 1 FROM teams WHERE id = ? AND access != ?",
                                          {team, static_cast<int>(TeamAccess::Open)});
        const bool isOpen = closed.empty() && IsOpenFrom(Caller::AddressHash(), team, now);
        return (isOpen || IsInvited(player, team)) && Admit(player, team, now);
    });
}

bool Teams::SettleBoards(const std::string& player, const std::string& team, std::int64_t now) {
    const std::int64_t joined = JoinedAt(player, team).value_or(now);
    const std::int64_t thisWeek = TeamBoards::WeekOf(now), lastWeek = TeamBoards::WeekOf(now - 7 * 86400);
    // The boards came on Monday. A member whose date of joining is later has no share in them.
    const bool hasShare = joined <= thisWeek;
    const bool isPaidNow = hasShare && Boards.SendRewards(team, player, now);
    const bool isPaid = isPaidNow || Boards.HasClaimed(team, player, now);
    // When a newcomer leaves, his work for the boards is deleted. Otherwise somebody could let made-up players join,
    // report any progress and leave again.
    const bool isNewcomer = joined >= lastWeek;
    if (isNewcomer) Boards.TakeBack(team, player);
    return isPaid;
}

void Teams::Remove(const std::string& player, const std::string& team, ChatEventType how, std::int64_t now) {
    const auto role = RoleOf(player, team);
    const bool isPaid = SettleBoards(player, team, now);
    _database.Run("DELETE FROM team_members WHERE player = ?", {player});
    // Players in team_leavers must wait for next week's boards. A member who was sent away unpaid needn't wait.
    const bool wasSentAwayUnpaid = how == ChatEventType::KICK && !isPaid;
    if (!wasSentAwayUnpaid)
        _database.Run("INSERT OR REPLACE INTO team_leavers (player, time) VALUES (?, ?)", {player, now});
    // The next leader is an admin, if there is one. Among equals, it is the member who came first.
    const auto heir =
        _database.Run("SELECT player FROM team_members WHERE team = ? ORDER BY role, rowid LIMIT 1", {team});
    const bool isMadeUp = _people.TeamById(team) != nullptr;  // such a team stays, even when no player is left in it
    if (heir.empty() && !isMadeUp) {
        Dissolve(team);
        return;
    }
    Chat.NoteEvent(team, player, how, now);
    if (role == TeamRoles::Leader && !heir.empty())
        _database.Run("UPDATE team_members SET role = ? WHERE player = ?",
                      {static_cast<int>(TeamRoles::Leader), heir[0][0]});
}

void Teams::Dissolve(const std::string& team) {
    _database.Run("DELETE FROM teams WHERE id = ?", {team});
    _database.Run("DELETE FROM team_guests WHERE team = ?", {team});
    Chat.Forget(team);
    Boards.Forget(team);
}

bool Teams::Leave(const std::string& player, const std::string& team, std::int64_t now) {
    SendPastRewards(player, now);  // before he leaves, because only members get them
    return _database.Transaction([&] {
        if (!RoleOf(player, team)) return false;
        Remove(player, team, ChatEventType::LEAVE, now);
        return true;
    });
}

bool Teams::Kick(const std::string& player, const std::string& team, const std::vector<std::string>& members,
                 std::int64_t now) {
    SendPastRewards(player, now);  // before `members` leave, because only members get them
    return _database.Transaction([&] {
        if (!Leads(player, team)) return false;
        for (const std::string& member : members)
            if (!MayKick(player, team, member, now)) return false;
        for (const std::string& member : members) {
            const auto row =
                _database.Run("SELECT home FROM team_members WHERE player = ? AND team = ?", {member, team});
            if (row.empty()) continue;  // this member was named twice
            // After three counted removals from one address in a day, players from there need an invitation. That stops
            // unwanted players who keep coming back. So idle members don't count, nor does the caller's own home.
            const std::string& home = row[0][0];
            const bool countsForAddress = home != Caller::AddressHash() && !IsIdle(member, now);
            if (countsForAddress) _removed.Take(team + " " + home, now);
            Remove(member, team, ChatEventType::KICK, now);
        }
        return true;
    });
}

bool Teams::MayKick(const std::string& player, const std::string& team, const std::string& member, std::int64_t now) {
    const auto role = RoleOf(member, team);
    if (!role || *role == TeamRoles::Leader || member == player) return false;
    const bool areBothAdmins = *role == TeamRoles::Admin && RoleOf(player, team) == TeamRoles::Admin;
    return !areBothAdmins || IsIdle(member, now);
}

bool Teams::IsIdle(const std::string& player, std::int64_t now) {
    // The game offers to remove members that were away for 14 days. It counts by its own clock, which may be up to a
    // day ahead, so 13 days are enough here.
    constexpr std::int64_t Long = 13 * 86400;  // seconds
    const Json playerCard = _cards.Of(player);
    return !playerCard.IsNull() && playerCard[RecordWords::Account][RecordWords::LastLogin].AsInt() < now - Long;
}

bool Teams::ChangeRole(const std::string& player, const std::string& team, const std::string& member, TeamRoles role) {
    return _database.Transaction([&] {
        const bool isSound = role == TeamRoles::Admin || role == TeamRoles::Member;
        const bool isLeader = RoleOf(player, team) == TeamRoles::Leader;
        if (!isSound || !isLeader || member == player || !RoleOf(member, team)) return false;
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
        const bool takesRequests =
            !row.empty() && static_cast<TeamAccess>(NumberIn<int>(row[0][0])) == TeamAccess::Request;
        if (!takesRequests || !HasRoomFor(player, team, now)) return false;
        _database.Run("INSERT OR IGNORE INTO team_guests (team, player, invited, home) VALUES (?, ?, 0, ?)",
                      {team, player, Caller::AddressHash()});
        const auto all = _database.Run("SELECT count(*) FROM team_guests WHERE team = ? AND invited = 0", {team});
        const bool areTooMany = NumberIn<int>(all[0][0]) > MostRequests;
        if (areTooMany)  // deletes the oldest request from the address that has sent the most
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
