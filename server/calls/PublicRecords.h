#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "server/calls/Call.h"

namespace server {

// The people whom the server makes up, in the records in which players are shown. Null for an unknown id.
Json PublicRecord(const People& people, const std::string& id, std::int64_t now);

// Those whose trophies are the nearest to these.
Json::List PeopleNear(const People& people, int trophies, std::size_t amount, std::int64_t now);

// The best among them and the players, as the game asks for them.
Json TopPlayers(Stores& kept, std::int64_t limit, std::int64_t skip, const std::string& countryCode, std::int64_t now);

}  // namespace server
