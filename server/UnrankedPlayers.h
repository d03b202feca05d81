#pragma once

#include <cstdint>
#include <string>

#include "server/Database.h"

namespace server {

// The players that no ranking shows. There are two kinds:
// - Newcomers from an address that has brought many players already. Only a few new players of each address get into
//   the rankings in a month. The others stay here until they log in at a time when their address has room again.
// - Doubtful newcomers, who bring many trophies at once. They wait here for a day.
class UnrankedPlayers {
public:
    explicit UnrankedPlayers(Database& database);

    // Has and Remove are for players of both kinds.
    bool Has(const std::string& id);
    void Remove(const std::string& id);
    void Add(const std::string& id);  // a newcomer of the first kind; called within a transaction

    // Called when a player's game tells how many trophies he has; `came` is the time when he first came to this server.
    // Within a day, only one newcomer with many trophies is believed from each address. The next such newcomer is
    // doubtful: he may be a friend who has played on another server, or a name made up to lead a ranking.
    void CheckNewcomer(const std::string& id, std::int64_t trophies, std::int64_t came, std::int64_t now);
    // True while a doubtful newcomer waits.
    bool IsWaiting(const std::string& id);
    void RemoveAfterWait(std::int64_t now);  // all doubtful newcomers whose day is over

private:
    Database& _database;
};

}  // namespace server
