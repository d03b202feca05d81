#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "protocol/TeamRecords.h"
#include "server/Database.h"
#include "server/PlayerCards.h"
#include "server/people/People.h"

namespace server {

// What everybody may see of teams: each team by itself, and lists of teams. Some teams are founded by players, others
// are made up by the server. A parameter `team` is a team's id.
class TeamLists {
public:
    TeamLists(Database& database, const People& people);

    std::string NameOf(const std::string& team);  // empty when there is no such team
    // The team with its members; nothing when there is no such team.
    std::optional<vexa::TeamDTO> Record(const std::string& team, std::int64_t now);
    std::vector<vexa::PlayerDTO> MembersOf(const std::string& team, std::int64_t now);
    // The teams that the filter asks for. Among teams that the player can join, those that invited him come first.
    vexa::TeamWrapperDTO Search(const vexa::TeamSearchFilter& filter, const std::string& player, std::int64_t now);
    vexa::TeamWrapperDTO Top(std::int64_t limit, std::int64_t skip, const std::string& countryCode, std::int64_t now);

private:
    struct Headline {  // a team, as far as a search needs to know it
        std::string Id;
        std::int64_t Trophies = 0;
        std::int64_t Members = 0;  // counted only for made-up teams
    };
    vexa::TeamDTO RecordOfMadeUp(const PeoplesTeam& team, std::int64_t now);
    std::optional<vexa::TeamDTO> RecordOfFounded(const std::string& team);
    // All made-up teams, with the trophies and the number of all their members.
    std::vector<Headline> MadeUpTeams(std::int64_t now);
    // The same, but players who have joined a made-up team don't count. `_madeUp` keeps this list for a while.
    std::vector<Headline> MadeUpTeamsWithoutPlayers(std::int64_t now);
    // The best founded teams for which the SQL condition `which` holds; `values` are for its question marks. At most
    // `mostOfHome` of them were founded from the same net address, so that nobody fills the list alone. This limit
    // doesn't hold for teams from the asking player's own address.
    std::vector<Headline> Best(const std::string& which, std::vector<Database::Value> values, int mostOfHome,
                               std::int64_t limit);
    // The best teams that a player with this number of trophies may join without asking.
    std::vector<Headline> OpenFor(std::int64_t trophies, std::int64_t limit);
    // Sorts the found teams by trophies, leaves out the first `skip` teams, and returns the next `limit` teams.
    vexa::TeamWrapperDTO Page(std::vector<Headline> found, std::int64_t limit, std::int64_t skip, std::int64_t now);
    // Puts the teams that have invited the player at the top of the page, unless they ask for more than his `trophies`.
    // If the page gets longer than `limit`, its last teams are left out.
    void PutInvitingFirst(vexa::TeamWrapperDTO& page, const std::string& player, std::int64_t trophies,
                          std::int64_t limit, std::int64_t now);

    Database& _database;
    PlayerCards _cards;  // what others see of each player
    const People& _people;
    std::mutex _counting;           // guards `_madeUp` and `_countedAt`
    std::vector<Headline> _madeUp;  // made-up teams as they stood at `_countedAt`
    std::int64_t _countedAt = 0;
};

}  // namespace server
