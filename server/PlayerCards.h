#pragma once

#include <string>

#include "engine/base/text/Json.h"
#include "server/Database.h"

namespace server {

// A player's card holds what others see of him, and when he was last here. Cards are kept apart from the players'
// records, because a list shows many players, and a record can be a hundred times as long as a card.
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
