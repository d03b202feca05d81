#include "server/teams/Teams.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/text/Codec.h"
#include "engine/base/text/OneLine.h"
#include "protocol/RecordWords.h"
#include "server/Clock.h"
#include "server/Names.h"

namespace server {

using engine::Json;
using vexa::ChatEventType, vexa::RecordWords, vexa::TeamAccess, vexa::TeamDTO, vexa::TeamRoles;

static constexpr std::size_t LongestDescription = 800, LongestCode = 64;  // bytes
static constexpr int HighestRequirement = 1000000;
static constexpr std::int64_t MostOnPage = 100, CountAgainAfter = 60;
// Requests to join one team. With more, the oldest one goes from the address that has the most.
static constexpr int MostRequests = 3 * Teams::Capacity;
// The teams on a page that were founded at one address, the best ones: nobody fills a page with his. To players from
// there all of them are shown.
static constexpr int MostOfHome = 3;

Teams::Teams(Database& database, const People& people, Mail& mail)
    : Chat(database, people), Boards(database, people, mail), _database(database), _cards(database), _people(people) {
    for (const char* sql : {
             "CREATE TABLE IF NOT EXISTS teams (id TEXT PRIMARY KEY, name TEXT NOT NULL, description TEXT, "
             "country TEXT, emblem TEXT, access INTEGER DEFAULT 0, need INTEGER DEFAULT 0, "
             "members INTEGER DEFAULT 0, trophies INTEGER DEFAULT 0)",
             "CREATE INDEX IF NOT EXISTS teams_by_trophies ON teams (trophies)",
             "CREATE TABLE IF NOT EXISTS team_members (player TEXT PRIMARY KEY, team TEXT NOT NULL, "
             "role INTEGER NOT NULL, donations INTEGER DEFAULT 0, joined INTEGER NOT NULL)",
             "CREATE INDEX IF NOT EXISTS members_by_team ON team_members (team)",
             "CREATE TABLE IF NOT EXISTS team_leavers (player TEXT PRIMARY KEY, time INTEGER NOT NULL)",
             "CREATE TABLE IF NOT EXISTS team_guests (team TEXT NOT NULL, player TEXT NOT NULL, "
             "invited INTEGER NOT NULL, PRIMARY KEY (team, player))",
         })
        _database.Run(sql);
    _database.AddColumn("teams", "home", "TEXT NOT NULL DEFAULT ''");
    _database.AddColumn("team_members", "home", "TEXT NOT NULL DEFAULT ''");
    _database.AddColumn("team_guests", "home", "TEXT NOT NULL DEFAULT ''");
    // `joined` is moved back to Monday, for the boards; this is when a member really came. It is 0 for founders.
    _database.AddColumn("team_members", "came", "INTEGER NOT NULL DEFAULT 0");
    _database.Run("CREATE INDEX IF NOT EXISTS guests_by_player ON team_guests (player)");
    // Nobody knows at which address older teams were founded: each gets one of its own.
    _database.Run("UPDATE teams SET home = id WHERE home = ''");
    _database.Run("CREATE INDEX IF NOT EXISTS teams_by_home ON teams (home, trophies)");
    KeepSums();
    MendDates(Clock::Now());
}

// The database itself keeps the sums of a team up to date with its members. Unranked ones bring it no trophies: anybody
// could make them up.
void Teams::KeepSums() {
    _database.Transaction([this] {
        for (const char* sql : {
                 "CREATE VIEW IF NOT EXISTS worth AS SELECT id, ifnull(trophies, 0) AS trophies FROM players "
                 "WHERE id NOT IN (SELECT player FROM unranked)",
                 // An earlier version counted all.
                 "DROP TRIGGER IF EXISTS member_came",
                 "DROP TRIGGER IF EXISTS member_went",
                 "DROP TRIGGER IF EXISTS member_raced",
                 "CREATE TRIGGER member_came AFTER INSERT ON team_members BEGIN "
                 "UPDATE teams SET members = members + 1, "
                 "trophies = trophies + ifnull((SELECT trophies FROM worth WHERE id = new.player), 0) "
                 "WHERE id = new.team; END",
                 "CREATE TRIGGER member_went AFTER DELETE ON team_members BEGIN "
                 "UPDATE teams SET members = members - 1, "
                 "trophies = trophies - ifnull((SELECT trophies FROM worth WHERE id = old.player), 0) "
                 "WHERE id = old.team; END",
                 "CREATE TRIGGER member_raced AFTER UPDATE OF trophies ON players "
                 "WHEN ifnull(new.trophies, 0) != ifnull(old.trophies, 0) AND "
                 "new.id NOT IN (SELECT player FROM unranked) BEGIN UPDATE teams SET "
                 "trophies = trophies + ifnull(new.trophies, 0) - ifnull(old.trophies, 0) "
                 "WHERE id = (SELECT team FROM team_members WHERE player = new.id); END",
                 "CREATE TRIGGER IF NOT EXISTS member_ranked AFTER DELETE ON unranked BEGIN UPDATE teams SET "
                 "trophies = trophies + ifnull((SELECT trophies FROM players WHERE id = old.player), 0) "
                 "WHERE id = (SELECT team FROM team_members WHERE player = old.player); END",
                 "CREATE TRIGGER IF NOT EXISTS member_unranked AFTER INSERT ON unranked BEGIN UPDATE teams SET "
                 "trophies = trophies - ifnull((SELECT trophies FROM players WHERE id = new.player), 0) "
                 "WHERE id = (SELECT team FROM team_members WHERE player = new.player); END",
                 "UPDATE teams SET trophies = (SELECT ifnull(sum(trophies), 0) FROM team_members JOIN worth "
                 "ON id = player WHERE team = teams.id)",
             })
            _database.Run(sql);
        return true;
    });
}

// A clock that once ran ahead would keep members from their boards, and chats silent, until that day.
void Teams::MendDates(std::int64_t now) {
    _database.Transaction([&] {
        _database.Run("UPDATE team_members SET joined = ? WHERE joined > ?", {TeamBoards::WeekOf(now), now});
        _database.Run("UPDATE team_members SET came = ? WHERE came > ?", {now, now});
        _database.Run("DELETE FROM team_leavers WHERE time > ?", {now});
        Chat.MendDates(now);
        return true;
    });
}

const PeoplesTeam* Teams::MadeUp(const std::string& team) const { return _people.TeamById(team); }

std::string Teams::Of(const std::string& player) {
    const auto row = _database.Run("SELECT team FROM team_members WHERE player = ?", {player});
    return row.empty() ? "" : row[0][0];
}

std::string Teams::NameOf(const std::string& team) {
    if (const PeoplesTeam* madeUp = MadeUp(team)) return madeUp->Name;
    const auto row = _database.Run("SELECT name FROM teams WHERE id = ?", {team});
    return row.empty() ? "" : row[0][0];
}

std::unordered_map<std::string, std::string> Teams::NamesByPlayer() {
    std::unordered_map<std::string, std::string> names;
    for (const auto& row : _database.Run("SELECT player, team, ifnull(name, '') FROM team_members LEFT JOIN teams ON "
                                         "id = team WHERE player NOT IN (SELECT player FROM unranked)")) {
        const PeoplesTeam* madeUp = MadeUp(row[1]);
        names[row[0]] = madeUp ? madeUp->Name : row[2];
    }
    return names;
}

void Teams::SendRewards(const std::string& player, std::int64_t now) {
    if (const std::string team = Of(player); !team.empty()) Boards.Of(team, now);
}

void Teams::TellLink(const std::string& player, Json& link) {
    const std::string team = Of(player);
    link.Set("TID", team);
    link.Set("TN", NameOf(team));
}

std::optional<std::int64_t> Teams::Joined(const std::string& player, const std::string& team) {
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

std::optional<TeamDTO> Teams::Record(const std::string& team, std::int64_t now) {
    TeamDTO record;
    record._id = team;
    if (const PeoplesTeam* madeUp = MadeUp(team)) {
        record.TeamName = madeUp->Name;
        record.TeamDescription = madeUp->Description;
        record.CountryCode = madeUp->CountryCode;
        record.TeamEmblem = madeUp->Emblem;
        for (const Person* person : madeUp->Members) {
            if (person->Joined > now) continue;
            const TeamRoles role = record.TeamMembers.empty() ? TeamRoles::Leader : TeamRoles::Member;
            record.TeamMembers.push_back({person->Id, role, 0, person->Joined});
        }
        const auto headlines = MadeUpTeams(now);
        const auto found = std::ranges::find(headlines, team, &Headline::Id);
        if (found != headlines.end()) record.TeamTrophies = static_cast<int>(found->Trophies);
    } else {
        const auto row = _database.Run(
            "SELECT name, description, country, emblem, access, need, trophies FROM teams WHERE id = ?", {team});
        if (row.empty()) return std::nullopt;
        record.TeamName = row[0][0];
        record.TeamDescription = row[0][1];
        record.CountryCode = row[0][2];
        record.TeamEmblem = row[0][3];
        record.TeamSetup = {static_cast<TeamAccess>(NumberIn<int>(row[0][4])), NumberIn<int>(row[0][5])};
        record.TeamTrophies = NumberIn<int>(row[0][6]);
    }
    for (const auto& row : _database.Run(
             "SELECT player, role, donations, joined FROM team_members WHERE team = ? ORDER BY role, joined, rowid",
             {team}))
        record.TeamMembers.push_back({row[0], static_cast<TeamRoles>(NumberIn<int>(row[1])), NumberIn<int>(row[2]),
                                      NumberIn<std::int64_t>(row[3])});
    return record;
}

std::vector<vexa::PlayerDTO> Teams::MembersOf(const std::string& team, std::int64_t now) {
    std::vector<vexa::PlayerDTO> members;
    if (const PeoplesTeam* madeUp = MadeUp(team))
        for (const Person* person : madeUp->Members) {
            if (person->Joined > now) continue;
            vexa::PlayerDTO& member = members.emplace_back(_people.Record(*person));
            member.Progression.emplace().CareerTrophies = person->TrophiesAt(now);
            member.Account.emplace().LastLogin = now;
        }
    for (const auto& row :
         _database.Run("SELECT p.id, p.trophies FROM team_members m JOIN players p ON p.id = m.player "
                       "WHERE m.team = ?",
                       {team})) {
        const Json card = _cards.Of(row[0]);
        vexa::PlayerDTO& member = members.emplace_back();
        member.Id = row[0];
        engine::FromJson(card[RecordWords::Profile], member.Profile.emplace());
        member.Progression.emplace().CareerTrophies = NumberIn<int>(row[1]);
        member.Account.emplace().LastLogin = card[RecordWords::Account][RecordWords::LastLogin].AsInt();
    }
    // As they are shown.
    std::ranges::stable_sort(members, std::greater(),
                             [](const vexa::PlayerDTO& member) { return member.Progression->CareerTrophies; });
    return members;
}

std::optional<TeamDTO> Teams::Find(const std::string& team, std::int64_t now) {
    std::optional<TeamDTO> record = Record(team, now);
    if (!record) return std::nullopt;
    record->TeamMembersExpanded = MembersOf(team, now);
    record->TeamCollaboration = Boards.Of(team, now);
    auto& requests = record->TeamMemberRequests.emplace();
    // The first from each address, then the second ones: nobody is hidden among names that somebody makes up.
    for (const auto& row : _database.Run("SELECT p.id, p.name, p.trophies FROM team_guests g JOIN players p "
                                         "ON p.id = g.player WHERE g.team = ? AND g.invited = 0 ORDER BY "
                                         "row_number() OVER (PARTITION BY g.home ORDER BY g.rowid), g.rowid",
                                         {team}))
        requests.push_back({row[0], row[1], NumberIn<int>(row[2])});
    return record;
}

std::vector<Teams::Headline> Teams::MadeUpTeams(std::int64_t now) {
    std::vector<Headline> teams;
    {
        const std::lock_guard lock(_counting);
        if (_madeUp.empty() || now - _countedAt >= CountAgainAfter || now < _countedAt) {
            _countedAt = now;
            _madeUp.clear();
            for (const PeoplesTeam& team : _people.Teams()) {
                Headline headline{team.Id};
                for (const Person* person : team.Members) {
                    headline.Trophies += person->TrophiesAt(now);
                    headline.Members += person->Joined <= now;
                }
                if (headline.Members > 0) _madeUp.push_back(std::move(headline));
            }
        }
        teams = _madeUp;
    }
    // Players that joined them count, too.
    for (const auto& row :
         _database.Run("SELECT m.team, ifnull(sum(w.trophies), 0), count(*) FROM team_members m LEFT JOIN worth w "
                       "ON w.id = m.player WHERE m.team > 'team-' AND m.team < 'team.' GROUP BY m.team"))
        if (const auto team = std::ranges::find(teams, row[0], &Headline::Id); team != teams.end()) {
            team->Trophies += NumberIn<std::int64_t>(row[1]);
            team->Members += NumberIn<std::int64_t>(row[2]);
        }
    return teams;
}

vexa::TeamWrapperDTO Teams::Page(std::vector<Headline> found, std::int64_t limit, std::int64_t skip, std::int64_t now) {
    std::ranges::stable_sort(found, std::greater(), &Headline::Trophies);
    vexa::TeamWrapperDTO page;
    const auto count = static_cast<std::int64_t>(found.size());
    page.ThereIsMore = count > skip + limit;
    for (std::int64_t i = skip; i < std::min(skip + limit, count); ++i)
        if (auto record = Record(found[static_cast<std::size_t>(i)].Id, now)) page.Teams.push_back(*std::move(record));
    return page;
}

std::vector<Teams::Headline> Teams::OpenFor(std::int64_t trophies, std::int64_t limit) {
    const std::string own = Guest::Home(),
                      ofHome = "access = 0 AND need <= ? AND members < ? ORDER BY trophies DESC LIMIT ?";
    std::vector<Headline> found;
    const auto add = [&](const std::vector<Database::Row>& rows) {
        for (const auto& row : rows) found.push_back({row[0], NumberIn<std::int64_t>(row[1])});
    };
    add(_database.Run("SELECT id, trophies FROM teams WHERE home = ? AND " + ofHome, {own, trophies, Capacity, limit}));
    add(_database.Run(
        "WITH RECURSIVE homes (home) AS (SELECT min(home) FROM teams UNION ALL "
        "SELECT (SELECT min(home) FROM teams WHERE home > homes.home) FROM homes WHERE home IS NOT NULL) "
        "SELECT id, trophies FROM homes JOIN teams ON teams.rowid IN (SELECT rowid FROM teams WHERE home = homes.home "
        "AND " +
            ofHome + ") WHERE homes.home != ? ORDER BY trophies DESC LIMIT ?",
        {trophies, Capacity, MostOfHome, own, limit}));
    return found;
}

vexa::TeamWrapperDTO Teams::Search(const vexa::TeamSearchFilter& filter, const std::string& player, std::int64_t now) {
    using enum vexa::TeamSearchTypes;
    const std::int64_t limit = std::clamp<std::int64_t>(filter.Limit, 0, MostOnPage);
    const std::int64_t skip = std::clamp<std::int64_t>(filter.SkipAmount, 0, 10000);
    const std::int64_t needed = skip + limit + 1;
    std::vector<Headline> found;
    // At most ten teams of one name from an address, so that copies don't hide the real one.
    const auto add = [&](const std::string& which, const std::string& value) {
        constexpr int MostOfName = 10;
        for (const auto& row : _database.Run(
                 "SELECT id, trophies FROM (SELECT id, trophies, home, row_number() OVER (PARTITION BY home ORDER BY "
                 "trophies DESC) AS place FROM teams WHERE " +
                     which + ") WHERE place <= ? OR home = ? ORDER BY trophies DESC LIMIT ?",
                 {value, MostOfName, Guest::Home(), needed}))
            found.push_back({row[0], NumberIn<std::int64_t>(row[1])});
    };
    const std::string name = LowerCase(filter.TeamName);
    if (filter.Type == TeamName)
        add("instr(lower(name), ?) > 0", name);
    else if (filter.Type == CountryCode)
        add("country = ?", filter.CountryCode);
    else
        found = OpenFor(filter.PlayerTrophies, needed);
    for (Headline& headline : MadeUpTeams(now)) {
        const PeoplesTeam& team = *MadeUp(headline.Id);
        if (filter.Type == TeamName && LowerCase(team.Name).find(name) == std::string::npos) continue;
        if (filter.Type == CountryCode && team.CountryCode != filter.CountryCode) continue;
        if (filter.Type == OpenForMe && headline.Members >= Capacity) continue;
        found.push_back(std::move(headline));
    }
    vexa::TeamWrapperDTO page = Page(std::move(found), limit, skip, now);
    if (filter.Type != OpenForMe || skip > 0) return page;
    // Those that have invited him of late come first, wherever they stand among the others. Teams that are founded only
    // to invite him hide neither these nor the others.
    for (const auto& row : _database.Run(
             "SELECT id FROM (SELECT t.id, t.home, g.rowid AS number, row_number() OVER (PARTITION BY t.home ORDER BY "
             "g.rowid DESC) AS place FROM team_guests g JOIN teams t ON t.id = g.team WHERE g.player = ? AND "
             "g.invited = 1 AND t.members < ? AND t.need <= ?) WHERE place <= ? OR home = ? ORDER BY number DESC LIMIT "
             "?",
             {player, Capacity, filter.PlayerTrophies, MostOfHome, Guest::Home(), (limit + 1) / 2})) {
        std::erase_if(page.Teams, [&](const TeamDTO& team) { return team._id == row[0]; });
        if (auto inviting = Record(row[0], now)) page.Teams.insert(page.Teams.begin(), *std::move(inviting));
    }
    if (page.Teams.size() > static_cast<std::size_t>(limit)) page.Teams.resize(static_cast<std::size_t>(limit));
    return page;
}

vexa::TeamWrapperDTO Teams::Top(std::int64_t limit, std::int64_t skip, const std::string& countryCode,
                                std::int64_t now) {
    std::vector<Headline> found;
    // Teams whose members are all unranked have no trophies, and stand in no list either.
    for (const auto& row : _database.Run(
             "SELECT id, trophies FROM (SELECT id, trophies, home, row_number() OVER (PARTITION BY home ORDER BY "
             "trophies DESC) AS place FROM teams WHERE trophies > 0 AND (? = '' OR country = ?)) WHERE place <= ? OR "
             "home = ? ORDER BY trophies DESC LIMIT ?",
             {countryCode, countryCode, MostOfHome, Guest::Home(), skip + limit + 1}))
        found.push_back({row[0], NumberIn<std::int64_t>(row[1])});
    for (Headline& headline : MadeUpTeams(now))
        if (countryCode.empty() || MadeUp(headline.Id)->CountryCode == countryCode)
            found.push_back(std::move(headline));
    return Page(std::move(found), limit, skip, now);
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
// for the next boards; anybody else counts as there since Monday.
static std::int64_t DateOfJoining(Database& database, const std::string& player, std::int64_t now) {
    const std::int64_t week = TeamBoards::WeekOf(now);
    const auto left = database.Run("SELECT time FROM team_leavers WHERE player = ? AND time >= ?", {player, week});
    return left.empty() ? week : now;
}

std::string Teams::Found(const std::string& player, const TeamDTO& sent, std::int64_t now) {
    const TeamDTO wish = Clean(sent);
    if (!IsSound(wish)) return "";
    return _database.Transaction([&]() -> std::string {
        // Made-up teams have ids of another form.
        const std::string own = Of(player), id = engine::IsGuid(wish._id) ? wish._id : engine::NewGuid();
        if (own == id) return id;  // he asks again: the answer got lost
        if (!own.empty() || !_database.Run("SELECT 1 FROM teams WHERE id = ?", {id}).empty()) return "";
        const auto country = _database.Run("SELECT ifnull(country, '') FROM players WHERE id = ?", {player});
        _database.Run(
            "INSERT INTO teams (id, name, description, country, emblem, access, need, home) "
            "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
            {id, wish.TeamName, wish.TeamDescription, country.empty() ? "" : country[0][0], wish.TeamEmblem,
             static_cast<int>(wish.TeamSetup.AccessLevel), wish.TeamSetup.TrophyRequirement, Guest::Home()});
        _database.Run("INSERT INTO team_members (player, team, role, joined) VALUES (?, ?, ?, ?)",
                      {player, id, static_cast<int>(TeamRoles::Leader), DateOfJoining(_database, player, now)});
        Chat.Tell(id, player, ChatEventType::JOIN, now);
        return id;
    });
}

bool Teams::IsGuest(const std::string& player, const std::string& team, bool invited) {
    return !_database
                .Run("SELECT 1 FROM team_guests WHERE team = ? AND player = ? AND invited = ?",
                     {team, player, invited ? 1 : 0})
                .empty();
}

bool Teams::HasRoomFor(const std::string& player, const std::string& team, std::int64_t now) {
    const std::optional<TeamDTO> record = Record(team, now);
    const auto trophies = _database.Run("SELECT ifnull(trophies, 0) FROM players WHERE id = ?", {player});
    return record && Of(player).empty() && record->TeamMembers.size() < Capacity && !trophies.empty() &&
           NumberIn<int>(trophies[0][0]) >= record->TeamSetup.TrophyRequirement;
}

bool Teams::Admit(const std::string& player, const std::string& team, std::int64_t now) {
    if (!HasRoomFor(player, team, now)) return false;
    // His own address counts, not that of the leader who takes him in.
    const auto asked =
        _database.Run("SELECT home FROM team_guests WHERE team = ? AND player = ? AND invited = 0", {team, player});
    _database.Run("INSERT INTO team_members (player, team, role, joined, home, came) VALUES (?, ?, ?, ?, ?, ?)",
                  {player, team, static_cast<int>(TeamRoles::Member), DateOfJoining(_database, player, now),
                   asked.empty() ? Guest::Home() : asked[0][0], now});
    _database.Run("DELETE FROM team_guests WHERE player = ?", {player});
    Chat.Tell(team, player, ChatEventType::JOIN, now);
    return true;
}

// Members from one address leave as many places free as they take: others' friends find some, however many players
// somebody makes up. A family comes in anyway, and a school fills the teams that it founds.
bool Teams::IsOpenFrom(const std::string& home, const std::string& team, std::int64_t now) {
    constexpr std::size_t Family = 5;
    const auto record = Record(team, now);
    if (home.empty() || !record) return true;
    const auto there = _database.Run(
        "SELECT count(*) FROM team_members m LEFT JOIN teams t ON t.id = m.team WHERE m.team = ? AND m.home = ? AND "
        "t.home IS NOT ?",
        {team, home, home});
    const std::size_t taken = record->TeamMembers.size(), free = Capacity - std::min<std::size_t>(taken, Capacity);
    return NumberIn<std::size_t>(there[0][0]) < std::max(free, Family) && !_removed.IsFull(team + " " + home, now);
}

bool Teams::Join(const std::string& player, const std::string& team, std::int64_t now) {
    return _database.Transaction([&] {
        const auto closed = _database.Run("SELECT 1 FROM teams WHERE id = ? AND access != 0", {team});
        return (IsGuest(player, team, true) || (closed.empty() && IsOpenFrom(Guest::Home(), team, now))) &&
               Admit(player, team, now);
    });
}

void Teams::Remove(const std::string& player, const std::string& team, ChatEventType how, std::int64_t now) {
    const auto role = RoleOf(player, team);
    const std::int64_t joined = Joined(player, team).value_or(now);
    const bool isSent = joined <= TeamBoards::WeekOf(now) && Boards.SendRewards(team, player, now);
    const bool hasGained = isSent || Boards.HasClaimed(team, player, now);
    // A member of less than two weeks may have reported made-up progress: it leaves with him.
    if (joined >= TeamBoards::WeekOf(now - 7 * 86400)) Boards.TakeBack(team, player);
    _database.Run("DELETE FROM team_members WHERE player = ?", {player});
    // A member that was sent away without a reward may still work on another team's boards this week: no leader can
    // take that from players by letting them in and sending them away.
    if (how != ChatEventType::KICK || hasGained)
        _database.Run("INSERT OR REPLACE INTO team_leavers (player, time) VALUES (?, ?)", {player, now});
    // Dates of joining don't tell the oldest member: they are rounded to Monday for most. The order of the rows does.
    const auto next =
        _database.Run("SELECT player FROM team_members WHERE team = ? ORDER BY role, rowid LIMIT 1", {team});
    if (next.empty() && !MadeUp(team)) {  // nobody is left
        _database.Run("DELETE FROM teams WHERE id = ?", {team});
        _database.Run("DELETE FROM team_guests WHERE team = ?", {team});
        Chat.Forget(team);
        Boards.Forget(team);
        return;
    }
    Chat.Tell(team, player, how, now);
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
    SendRewards(player, now);
    return _database.Transaction([&] {
        const auto mine = RoleOf(player, team);
        if (mine != TeamRoles::Leader && mine != TeamRoles::Admin) return false;
        for (const std::string& member : members) {
            const auto role = RoleOf(member, team);
            if (!role || member == player || *role == TeamRoles::Leader) return false;
            // An admin removes plain members, and other admins only if they haven't played for long.
            if (mine == TeamRoles::Admin && *role == TeamRoles::Admin && !IsInactive(member, now)) return false;
        }
        for (const std::string& member : members) {
            const auto home =
                _database.Run("SELECT home FROM team_members WHERE player = ? AND team = ?", {member, team});
            if (home.empty()) continue;  // he is named twice
            if (home[0][0] != Guest::Home() && !IsInactive(member, now)) _removed.Take(team + " " + home[0][0], now);
            Remove(member, team, ChatEventType::KICK, now);
        }
        return true;
    });
}

bool Teams::IsInactive(const std::string& player, std::int64_t now) {
    constexpr std::int64_t Long = 14 * 86400, Tolerance = 86400;  // the game's clock may be wrong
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
        if (IsGuest(invited, team, false)) return Admit(invited, team, now);
        if (!HasRoomFor(invited, team, now)) return false;
        _database.Run("INSERT OR REPLACE INTO team_guests (team, player, invited) VALUES (?, ?, 1)", {team, invited});
        return true;
    });
}

bool Teams::Apply(const std::string& player, const std::string& team, std::int64_t now) {
    return _database.Transaction([&] {
        if (IsGuest(player, team, true)) return Admit(player, team, now);
        const auto row = _database.Run("SELECT access FROM teams WHERE id = ?", {team});
        const bool isAsked = !row.empty() && static_cast<TeamAccess>(NumberIn<int>(row[0][0])) == TeamAccess::Request;
        if (!isAsked || !HasRoomFor(player, team, now)) return false;
        _database.Run("INSERT OR IGNORE INTO team_guests (team, player, invited, home) VALUES (?, ?, 0, ?)",
                      {team, player, Guest::Home()});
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
