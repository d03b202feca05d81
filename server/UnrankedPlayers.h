#pragma once

#include <cstdint>
#include <string>

#include "server/Database.h"

namespace server {

// The players that no list of the best shows: newcomers from an address that has brought many already, and newcomers
// with doubtfully many trophies, these for a day only.
class UnrankedPlayers {
public:
    explicit UnrankedPlayers(Database& database);

    bool Has(const std::string& id);
    void Add(const std::string& id);  // called within a transaction
    void Remove(const std::string& id);

    // Called with the trophies that a player tells, and the time when he came here. When two newcomers from one address
    // bring many within a day, the second one is ranked only a day after he came. He may be a friend that has played
    // elsewhere, or a name made up to lead a ranking.
    void CheckNewcomer(const std::string& id, std::int64_t trophies, std::int64_t came, std::int64_t now);
    // True while a newcomer waits for the end of that day.
    bool IsWaiting(const std::string& id);
    void RemoveAfterWait(std::int64_t now);  // all whose day is over

private:
    Database& _database;
};

}  // namespace server
