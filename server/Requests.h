#pragma once

#include <string>

#include "server/Database.h"

namespace server {

// The game sends a request again when its answer got lost. What must happen only once bears an id, the same each time.
class Requests {
public:
    explicit Requests(Database& database);

    // Within a transaction, both. A request without an id is always new.
    bool IsDone(const std::string& player, const std::string& id);
    // Only each player's last ones are remembered.
    void Remember(const std::string& player, const std::string& id);

private:
    Database& _database;
};

}  // namespace server
