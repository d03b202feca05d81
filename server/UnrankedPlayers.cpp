#include "server/UnrankedPlayers.h"

#include "server/Caller.h"

namespace server {

// A newcomer is doubtful when he brings many trophies, and another newcomer from his address has just done the same. A
// doubtful newcomer is ranked only after a wait.
static constexpr std::int64_t Wait = 86400;  // seconds after his arrival

UnrankedPlayers::UnrankedPlayers(Database& database) : _database(database) {
    _database.Run("CREATE TABLE IF NOT EXISTS unranked (player TEXT PRIMARY KEY)");
    // When the wait of a doubtful newcomer ends. NULL for players that were added by Add: they stay until Remove.
    _database.AddColumn("unranked", "until", "INTEGER");
    // For each address, the last newcomer who brought many trophies and was believed.
    _database.Run(
        "CREATE TABLE IF NOT EXISTS bringers (home TEXT PRIMARY KEY, player TEXT NOT NULL, since INTEGER NOT NULL)");
}

bool UnrankedPlayers::Has(const std::string& id) {
    return !_database.Run("SELECT 1 FROM unranked WHERE player = ?", {id}).empty();
}

// Runs within the transaction that makes the player, so it needs none of its own.
void UnrankedPlayers::Add(const std::string& id) {
    _database.Run("INSERT OR IGNORE INTO unranked (player) VALUES (?)", {id});
}

void UnrankedPlayers::Remove(const std::string& id) {
    _database.Transaction([&] { _database.Run("DELETE FROM unranked WHERE player = ?", {id}); });
}

void UnrankedPlayers::CheckNewcomer(const std::string& id, std::int64_t trophies, std::int64_t came, std::int64_t now) {
    constexpr std::int64_t Few = 3000;  // more than most win on their first day
    const bool isNewcomer = now >= came && now < came + Wait;
    if (!isNewcomer || trophies <= Few) return;
    const std::string home = Caller::AddressHash();  // a hash of the player's address
    if (home.empty()) return;                        // the address isn't known
    _database.Transaction([&] {
        const auto believed = _database.Run("SELECT player FROM bringers WHERE home = ? AND since BETWEEN ? AND ?",
                                            {home, now - Wait, now});
        if (believed.empty())
            _database.Run("INSERT OR REPLACE INTO bringers (home, player, since) VALUES (?, ?, ?)", {home, id, now});
        else if (believed[0][0] != id)
            _database.Run("INSERT OR IGNORE INTO unranked (player, until) VALUES (?, ?)", {id, came + Wait});
    });
}

bool UnrankedPlayers::IsWaiting(const std::string& id) {
    return !_database.Run("SELECT 1 FROM unranked WHERE player = ? AND until IS NOT NULL", {id}).empty();
}

// Removes the newcomers whose wait is over. A wait that would go on for longer than `Wait` is ended, too: the clock was
// wrong when it began. Players that were added by Add stay, because their `until` is NULL.
void UnrankedPlayers::RemoveAfterWait(std::int64_t now) {
    _database.Transaction(
        [&] { _database.Run("DELETE FROM unranked WHERE until NOT BETWEEN ? AND ?", {now + 1, now + Wait}); });
}

}  // namespace server
