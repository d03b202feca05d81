#include "server/UnrankedPlayers.h"

#include "server/Caller.h"

namespace server {

static constexpr std::int64_t Wait = 86400;  // seconds after his arrival until a doubtful newcomer is ranked

UnrankedPlayers::UnrankedPlayers(Database& database) : _database(database) {
    _database.Run("CREATE TABLE IF NOT EXISTS unranked (player TEXT PRIMARY KEY)");
    _database.AddColumn("unranked", "until", "INTEGER");  // when the player is ranked after all; NULL: never
    // For each address, the last newcomer who brought many trophies and was ranked at once.
    _database.Run(
        "CREATE TABLE IF NOT EXISTS bringers (home TEXT PRIMARY KEY, player TEXT NOT NULL, since INTEGER NOT NULL)");
}

bool UnrankedPlayers::Has(const std::string& id) {
    return !_database.Run("SELECT 1 FROM unranked WHERE player = ?", {id}).empty();
}

// Its caller has begun a transaction.
void UnrankedPlayers::Add(const std::string& id) {
    _database.Run("INSERT OR IGNORE INTO unranked (player) VALUES (?)", {id});
}

void UnrankedPlayers::Remove(const std::string& id) {
    _database.Transaction([&] { _database.Run("DELETE FROM unranked WHERE player = ?", {id}); });
}

void UnrankedPlayers::CheckNewcomer(const std::string& id, std::int64_t trophies, std::int64_t came, std::int64_t now) {
    constexpr std::int64_t Few = 3000;        // more than most win on their first day
    const std::string home = Caller::Home();  // empty for the host, who is trusted
    const bool isNewcomer = now >= came && now < came + Wait;
    if (home.empty() || !isNewcomer || trophies <= Few) return;
    _database.Transaction([&] {
        const auto first = _database.Run("SELECT player FROM bringers WHERE home = ? AND since BETWEEN ? AND ?",
                                         {home, now - Wait, now});
        if (first.empty())
            _database.Run("INSERT OR REPLACE INTO bringers (home, player, since) VALUES (?, ?, ?)", {home, id, now});
        else if (first[0][0] != id)
            _database.Run("INSERT OR IGNORE INTO unranked (player, until) VALUES (?, ?)", {id, came + Wait});
    });
}

bool UnrankedPlayers::IsWaiting(const std::string& id) {
    return !_database.Run("SELECT 1 FROM unranked WHERE player = ? AND until IS NOT NULL", {id}).empty();
}

// Also removes players whose `until` lies too far ahead, because a clock was wrong.
void UnrankedPlayers::RemoveAfterWait(std::int64_t now) {
    _database.Transaction(
        [&] { _database.Run("DELETE FROM unranked WHERE until NOT BETWEEN ? AND ?", {now + 1, now + Wait}); });
}

}  // namespace server
