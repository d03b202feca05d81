#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "protocol/TeamRecords.h"
#include "server/Cards.h"
#include "server/Database.h"
#include "server/people/People.h"

namespace server {

// What everybody may see of teams, both of players and of made-up people: each by itself, and in lists.
class TeamLists {
public:
    TeamLists(Database& database, const People& people);

    std::string NameOf(const std::string& team);  // empty when it doesn't exist
    // The team with its members; missing when it doesn't exist.
    std::optional<vexa::TeamDTO> Record(const std::string& team, std::int64_t now);
    std::vector<vexa::PlayerDTO> MembersOf(const std::string& team, std::int64_t now);
    // Among the teams that would take this player, those that have invited him come first.
    vexa::TeamWrapperDTO Search(const vexa::TeamSearchFilter& filter, const std::string& player, std::int64_t now);
    vexa::TeamWrapperDTO Top(std::int64_t limit, std::int64_t skip, const std::string& countryCode, std::int64_t now);

private:
    struct Headline {  // what a search needs to know
        std::string Id;
        std::int64_t Trophies = 0;
        std::int64_t Members = 0;  // only of made-up teams
    };
    std::vector<Headline> MadeUpTeams(std::int64_t now);
    // The best of the teams founded by players, where the condition `which` holds with `values`: only `mostOfHome` from
    // each founder's address, but all from the caller's.
    std::vector<Headline> Best(const std::string& which, std::vector<Database::Value> values, int mostOfHome,
                               std::int64_t limit);
    std::vector<Headline> OpenFor(std::int64_t trophies, std::int64_t limit);
    vexa::TeamWrapperDTO Page(std::vector<Headline> found, std::int64_t limit, std::int64_t skip, std::int64_t now);

    Database& _database;
    Cards _cards;
    const People& _people;
    std::mutex _counting;
    std::vector<Headline> _madeUp;  // made-up teams as they stood at `_countedAt`
    std::int64_t _countedAt = 0;
};

}  // namespace server
