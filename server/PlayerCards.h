#pragma once

#include <string>

#include "engine/base/text/Json.h"
#include "server/Database.h"

namespace server {

// What others see of a player, and when he was last here. It lies apart from his record, which can be a hundred times
// as long: lists show many players.
class PlayerCards {
public:
    explicit PlayerCards(Database& database);

    // Called within each transaction that changes the player's record.
    void Keep(const std::string& player, const engine::Json& record);
    // Null for an unknown player.
    engine::Json Of(const std::string& player);

private:
    Database& _database;
};

}  // namespace server
