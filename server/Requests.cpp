#include "server/Requests.h"

namespace server {

static constexpr std::size_t LongestId = 64;  // bytes; the game's own ids are shorter
static constexpr int IdsKept = 50;            // of each player

// The table holds the requests that have taken effect. When an answer got lost, the game repeats its request with the
// same id.
Requests::Requests(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS requests (number INTEGER PRIMARY KEY, player TEXT NOT NULL, id TEXT NOT NULL, "
        "UNIQUE (player, id))");
}

bool Requests::IsDone(const std::string& player, const std::string& id) {
    return !id.empty() && !_database.Run("SELECT 1 FROM requests WHERE player = ? AND id = ?", {player, id}).empty();
}

void Requests::Remember(const std::string& player, const std::string& id) {
    if (id.empty() || id.size() > LongestId) return;
    _database.Run("INSERT INTO requests (player, id) VALUES (?, ?)", {player, id});
    _database.Run(
        "DELETE FROM requests WHERE player = ? AND number <= "
        "(SELECT number FROM requests WHERE player = ? ORDER BY number DESC LIMIT 1 OFFSET ?)",
        {player, player, IdsKept});
}

}  // namespace server
