#include "server/teams/TeamLists.h"

#include <algorithm>

#include "protocol/Limits.h"
#include "protocol/RecordWords.h"
#include "server/Caller.h"
#include "server/Names.h"

namespace server {

using engine::Json;
using vexa::Limits, vexa::RecordWords, vexa::TeamAccess, vexa::TeamDTO, vexa::TeamRoles;

// There are two kinds of teams. Players can join both kinds, and the table `team_members` lists the players of all
// teams.
// - Players have founded the teams of the table `teams`. A team's `home` stands for the net address of its founder. A
//   list shows only the best few teams of each home, so that nobody fills it alone. But a player who asks from that
//   home sees all of its teams.
// - The server has made up the other teams, with made-up people as their first members.

TeamLists::TeamLists(Database& database, const People& people)
    : _database(database), _cards(database), _people(people) {}

std::string TeamLists::NameOf(const std::string& team) {
    if (const PeoplesTeam* madeUp = _people.TeamById(team)) return madeUp->Name;
    const auto row = _database.Run("SELECT name FROM teams WHERE id = ?", {team});
    return row.empty() ? "" : row[0][0];
}

std::optional<TeamDTO> TeamLists::Record(const std::string& team, std::int64_t now) {
    const PeoplesTeam* madeUp = _people.TeamById(team);
    std::optional<TeamDTO> record = madeUp ? RecordOfMadeUp(*madeUp, now) : RecordOfFounded(team);
    if (!record) return std::nullopt;
    for (const auto& row : _database.Run(
             "SELECT player, role, donations, joined FROM team_members WHERE team = ? ORDER BY role, joined, rowid",
             {team}))
        record->TeamMembers.push_back({row[0], static_cast<TeamRoles>(NumberIn<int>(row[1])), NumberIn<int>(row[2]),
                                       NumberIn<std::int64_t>(row[3])});
    return record;
}

// This record lists only the made-up members. Record adds the players who have joined the team.
TeamDTO TeamLists::RecordOfMadeUp(const PeoplesTeam& team, std::int64_t now) {
    TeamDTO record;
    record._id = team.Id;
    record.TeamName = team.Name;
    record.TeamDescription = team.Description;
    record.CountryCode = team.CountryCode;
    record.TeamEmblem = team.Emblem;
    for (const Person* person : team.Members) {
        if (person->Joined() > now) continue;
        const TeamRoles role = record.TeamMembers.empty() ? TeamRoles::Leader : TeamRoles::Member;
        record.TeamMembers.push_back({person->Id, role, 0, person->Joined()});
    }
    const auto headlines = MadeUpTeams(now);
    const auto found = std::ranges::find(headlines, team.Id, &Headline::Id);
    if (found != headlines.end()) record.TeamTrophies = static_cast<int>(found->Trophies);
    return record;
}

std::optional<TeamDTO> TeamLists::RecordOfFounded(const std::string& team) {
    const auto row = _database.Run(
        "SELECT name, description, country, emblem, access, need, trophies FROM teams WHERE id = ?", {team});
    if (row.empty()) return std::nullopt;
    TeamDTO record;
    record._id = team;
    record.TeamName = row[0][0];
    record.TeamDescription = row[0][1];
    record.CountryCode = row[0][2];
    record.TeamEmblem = row[0][3];
    record.TeamSetup = {static_cast<TeamAccess>(NumberIn<int>(row[0][4])), NumberIn<int>(row[0][5])};
    record.TeamTrophies = NumberIn<int>(row[0][6]);
    return record;
}

std::vector<vexa::PlayerDTO> TeamLists::MembersOf(const std::string& team, std::int64_t now) {
    std::vector<vexa::PlayerDTO> members;
    if (const PeoplesTeam* madeUp = _people.TeamById(team))
        for (const Person* person : madeUp->Members) {
            if (person->Joined() > now) continue;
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
    // The most trophies first, as the game shows the members.
    std::ranges::stable_sort(members, std::greater(),
                             [](const vexa::PlayerDTO& member) { return member.Progression->CareerTrophies; });
    return members;
}

std::vector<TeamLists::Headline> TeamLists::MadeUpTeams(std::int64_t now) {
    std::vector<Headline> teams = MadeUpTeamsWithoutPlayers(now);
    // Ids of made-up teams begin with "team-": in the order of texts, all of these lie between "team-" and "team.". The
    // view `worth` has the trophies of ranked players. The trophies of unranked players don't count for a team.
    for (const auto& row : _database.Run("SELECT m.team, ifnull(sum(w.trophies), 0), count(*) "
                                         "FROM team_members m LEFT JOIN worth w ON w.id = m.player "
                                         "WHERE m.team > 'team-' AND m.team < 'team.' GROUP BY m.team")) {
        const auto team = std::ranges::find(teams, row[0], &Headline::Id);
        if (team == teams.end()) continue;
        team->Trophies += NumberIn<std::int64_t>(row[1]);
        team->Members += NumberIn<std::int64_t>(row[2]);
    }
    return teams;
}

std::vector<TeamLists::Headline> TeamLists::MadeUpTeamsWithoutPlayers(std::int64_t now) {
    constexpr std::int64_t CountAgainAfter = 60;  // seconds
    const std::lock_guard lock(_counting);
    const bool isFresh = now >= _countedAt && now - _countedAt < CountAgainAfter;
    if (isFresh && !_madeUp.empty()) return _madeUp;
    _countedAt = now;
    _madeUp.clear();
    for (const PeoplesTeam& team : _people.Teams()) {
        Headline headline{team.Id};
        for (const Person* person : team.Members) {
            if (person->Joined() > now) continue;
            headline.Trophies += person->TrophiesAt(now);
            ++headline.Members;
        }
        if (headline.Members > 0) _madeUp.push_back(std::move(headline));
    }
    return _madeUp;
}

vexa::TeamWrapperDTO TeamLists::Page(std::vector<Headline> found, std::int64_t limit, std::int64_t skip,
                                     std::int64_t now) {
    std::ranges::stable_sort(found, std::greater(), &Headline::Trophies);
    vexa::TeamWrapperDTO page;
    const auto count = static_cast<std::int64_t>(found.size());
    page.ThereIsMore = count > skip + limit;
    for (std::int64_t i = skip; i < std::min(skip + limit, count); ++i)
        if (auto record = Record(found[static_cast<std::size_t>(i)].Id, now)) page.Teams.push_back(*std::move(record));
    return page;
}

// How many teams of one home a list shows at most. Searches by name or country show more, see MostFound.
static constexpr int MostOfHome = 3;

// Finds the best teams for which the SQL condition `which` holds. `values` are for its question marks.
std::vector<TeamLists::Headline> TeamLists::Best(const std::string& which, std::vector<Database::Value> values,
                                                 int mostOfHome, std::int64_t limit) {
    const std::string own = Caller::AddressHash();
    values.insert(values.end(), {mostOfHome, own, limit});
    std::vector<Headline> found;
    // `place` is a team's place among those of its home.
    for (const auto& row : _database.Run(
             "SELECT id, trophies FROM "
             "(SELECT id, trophies, home, row_number() OVER (PARTITION BY home ORDER BY trophies DESC) AS place "
             "FROM teams WHERE " +
                 which + ") WHERE place <= ? OR home = ? ORDER BY trophies DESC LIMIT ?",
             values))
        found.push_back({row[0], NumberIn<std::int64_t>(row[1])});
    return found;
}

// Best would find the same teams, but it reads the whole table `teams`. This function reads much less. Its first query
// finds the teams of the player's own home, and its second query the teams of all other homes. For that, the second
// query makes a list of all homes, `homes`: it starts with the first home in alphabetical order, and then looks up the
// next home again and again. For each home in the list it reads only the best few teams.
std::vector<TeamLists::Headline> TeamLists::OpenFor(std::int64_t trophies, std::int64_t limit) {
    const std::string own = Caller::AddressHash();
    // The best open teams that the player can join. The question marks stand for his trophies, the most members that a
    // team can have, and the most teams to find. The access of an open team is 0, as in TeamAccess.
    const std::string bestOpen = "access = 0 AND need <= ? AND members < ? ORDER BY trophies DESC LIMIT ?";
    std::vector<Headline> found;
    const auto add = [&](const std::vector<Database::Row>& rows) {
        for (const auto& row : rows) found.push_back({row[0], NumberIn<std::int64_t>(row[1])});
    };
    add(_database.Run("SELECT id, trophies FROM teams WHERE home = ? AND " + bestOpen,
                      {own, trophies, Limits::TeamMembers, limit}));
    const std::string ofOthers =
        "WITH RECURSIVE homes (home) AS (SELECT min(home) FROM teams UNION ALL "
        "SELECT (SELECT min(home) FROM teams WHERE home > homes.home) FROM homes WHERE home IS NOT NULL) "
        "SELECT id, trophies FROM homes JOIN teams "
        "ON teams.rowid IN (SELECT rowid FROM teams WHERE home = homes.home AND " +
        bestOpen + ") WHERE homes.home != ? ORDER BY trophies DESC LIMIT ?";
    add(_database.Run(ofOthers, {trophies, Limits::TeamMembers, MostOfHome, own, limit}));
    return found;
}

vexa::TeamWrapperDTO TeamLists::Search(const vexa::TeamSearchFilter& filter, const std::string& player,
                                       std::int64_t now) {
    using enum vexa::TeamSearchTypes;
    constexpr std::int64_t MostOnPage = 100;
    // How many teams of one home a search by name or country finds. Without a limit, somebody could hide a team by
    // founding many others with the same name.
    constexpr int MostFound = 10;
    const std::int64_t limit = std::clamp<std::int64_t>(filter.Limit, 0, MostOnPage);
    const std::int64_t skip = std::clamp<std::int64_t>(filter.SkipAmount, 0, 10000);
    const std::int64_t needed = skip + limit + 1;  // if there is a team behind the page, another page follows
    const std::string name = LowerCase(filter.TeamName);
    std::vector<Headline> found;
    if (filter.Type == TeamName)
        found = Best("instr(lower(name), ?) > 0", {name}, MostFound, needed);
    else if (filter.Type == CountryCode)
        found = Best("country = ?", {filter.CountryCode}, MostFound, needed);
    else
        found = OpenFor(filter.PlayerTrophies, needed);
    for (Headline& headline : MadeUpTeams(now)) {
        const PeoplesTeam& team = *_people.TeamById(headline.Id);
        if (filter.Type == TeamName && LowerCase(team.Name).find(name) == std::string::npos) continue;
        if (filter.Type == CountryCode && team.CountryCode != filter.CountryCode) continue;
        if (filter.Type == OpenForMe && headline.Members >= Limits::TeamMembers) continue;
        found.push_back(std::move(headline));
    }
    vexa::TeamWrapperDTO page = Page(std::move(found), limit, skip, now);
    const bool isFirstPage = skip == 0;
    if (filter.Type == OpenForMe && isFirstPage) PutInvitingFirst(page, player, filter.PlayerTrophies, limit, now);
    return page;
}

void TeamLists::PutInvitingFirst(vexa::TeamWrapperDTO& page, const std::string& player, std::int64_t trophies,
                                 std::int64_t limit, std::int64_t now) {
    const std::int64_t most = (limit + 1) / 2;  // the other half of the page is for teams that haven't invited him
    std::ptrdiff_t inserted = 0;
    // The newest invitation comes first. When many teams of one home have invited the player, only the last few of them
    // are shown. Otherwise somebody could found many teams, and hide the invitations of other teams behind theirs.
    for (const auto& row :
         _database.Run("SELECT id FROM (SELECT t.id, t.home, g.rowid AS number, "
                       "row_number() OVER (PARTITION BY t.home ORDER BY g.rowid DESC) AS place "
                       "FROM team_guests g JOIN teams t ON t.id = g.team "
                       "WHERE g.player = ? AND g.invited = 1 AND t.members < ? AND t.need <= ?) "
                       "WHERE place <= ? OR home = ? ORDER BY number DESC LIMIT ?",
                       {player, Limits::TeamMembers, trophies, MostOfHome, Caller::AddressHash(), most})) {
        std::erase_if(page.Teams, [&](const TeamDTO& team) { return team._id == row[0]; });
        if (auto inviting = Record(row[0], now))
            page.Teams.insert(page.Teams.begin() + inserted++, *std::move(inviting));
    }
    if (page.Teams.size() > static_cast<std::size_t>(limit)) page.Teams.resize(static_cast<std::size_t>(limit));
}

vexa::TeamWrapperDTO TeamLists::Top(std::int64_t limit, std::int64_t skip, const std::string& countryCode,
                                    std::int64_t now) {
    // Unranked players stand in no ranking, and their trophies don't count for their team. When all members of a team
    // are unranked, the team has no trophies and stands in no ranking either.
    std::vector<Headline> found =
        Best("trophies > 0 AND (? = '' OR country = ?)", {countryCode, countryCode}, MostOfHome, skip + limit + 1);
    for (Headline& headline : MadeUpTeams(now))
        if (countryCode.empty() || _people.TeamById(headline.Id)->CountryCode == countryCode)
            found.push_back(std::move(headline));
    return Page(std::move(found), limit, skip, now);
}

}  // namespace server
