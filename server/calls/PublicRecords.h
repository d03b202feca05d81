#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "server/calls/Call.h"

namespace server {

// What everybody may see of a player, or of somebody whom the server makes up. Null for an unknown id.
Json PublicRecord(Stores& kept, const std::string& id, std::int64_t now);

// A shorter record for lists: a hundred players with all their cars would be megabytes.
Json ListedRecord(Stores& kept, const std::string& id, std::int64_t now);

// A player's record with the team in which the server has him, whatever the record says.
Json WithTeam(Stores& kept, Json player);

// Returns the `amount` made-up people whose number of trophies is nearest to `trophies`.
Json::List PeopleNear(const People& people, int trophies, std::size_t amount, std::int64_t now);

// A page of the players and made-up people with the most trophies; of all countries when the code is empty.
Json TopPlayers(Stores& kept, std::int64_t limit, std::int64_t skip, const std::string& countryCode, std::int64_t now);

}  // namespace server
