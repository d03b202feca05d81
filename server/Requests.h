#pragma once

#include <string>

#include "server/Database.h"

namespace server {

// The game sends a request again when its answer got lost. A request that may take effect only once bears an id, the
// same each time.
class Requests {
public:
    explicit Requests(Database& database);

    // IsDone and Remember are called within the request's transaction. A request without an id is always new.
    bool IsDone(const std::string& player, const std::string& id);
    // Only the last ids of each player are remembered.
    void Remember(const std::string& player, const std::string& id);

private:
    Database& _database;
};

}  // namespace server
