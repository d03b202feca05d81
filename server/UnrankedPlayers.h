#pragma once

#include <cstdint>
#include <string>

#include "server/Database.h"

namespace server {

// The players that no list of the best shows. There are two kinds:
// - Newcomers from an address that has brought many players already. They stay here until one of their logins finds a
//   free place.
// - Doubtful newcomers, who bring many trophies at once. They wait here for a day.
class UnrankedPlayers {
public:
    explicit UnrankedPlayers(Database& database);

    bool Has(const std::string& id);
    void Add(const std::string& id);  // a newcomer of the first kind; called within a transaction
    void Remove(const std::string& id);

    // Called with the trophies that a player tells, and the time when he came here. Within a day, only one newcomer
    // from each address is believed when he brings many. The next one is doubtful: he may be a friend that has played
    // elsewhere, or a name made up to lead a ranking.
    void CheckNewcomer(const std::string& id, std::int64_t trophies, std::int64_t came, std::int64_t now);
    // True while a doubtful newcomer waits.
    bool IsWaiting(const std::string& id);
    void RemoveAfterWait(std::int64_t now);  // all doubtful newcomers whose day is over

private:
    Database& _database;
};

}  // namespace server
