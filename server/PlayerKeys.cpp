#include "server/PlayerKeys.h"

#include "engine/base/text/Codec.h"

namespace server {

using engine::SameSecret;

// Each device of a player has its own password. The first password stands in the table "players", beside the token.
PlayerKeys::PlayerKeys(Database& database) : _database(database) {
    _database.Run("CREATE TABLE IF NOT EXISTS more_passwords (player TEXT NOT NULL, password TEXT NOT NULL)");
    _database.Run("CREATE INDEX IF NOT EXISTS more_passwords_by_player ON more_passwords (player, password)");
}

// Passwords and tokens are 32 random bytes: nobody can try them all, so one round of hashing keeps them safe.
std::string PlayerKeys::NewSecret() { return engine::HexText(engine::SecretBytes(32)); }
std::string PlayerKeys::Hash(const std::string& secret) { return engine::HexText(engine::Sha256(secret)); }

bool PlayerKeys::Opens(const Key& key) {
    const std::string hash = Hash(key.Password);
    const auto found = _database.Run("SELECT password FROM players WHERE id = ?", {key.Id});
    if (found.empty()) return false;
    return SameSecret(found[0][0], hash) ||
           !_database.Run("SELECT 1 FROM more_passwords WHERE player = ? AND password = ?", {key.Id, hash}).empty();
}

std::string PlayerKeys::AddPassword(const std::string& id) {
    constexpr int mostKept = 100;
    return _database.Transaction([&] {
        std::string password = NewSecret();
        _database.Run("INSERT INTO more_passwords (player, password) VALUES (?, ?)", {id, Hash(password)});
        _database.Run(
            "DELETE FROM more_passwords WHERE player = ? AND rowid NOT IN (SELECT rowid FROM more_passwords "
            "WHERE player = ? ORDER BY rowid DESC LIMIT ?)",
            {id, id, mostKept});
        return password;
    });
}

std::string PlayerKeys::GiveToken(const Key& key) {
    std::string token = NewSecret();
    _database.Run("UPDATE players SET token = ? WHERE id = ?", {Hash(token), key.Id});
    // AddPassword drops the passwords with the lowest rowids. So the one that was used just now gets the highest.
    _database.Run(
        "UPDATE more_passwords SET rowid = (SELECT max(rowid) + 1 FROM more_passwords) WHERE player = ? AND "
        "password = ?",
        {key.Id, Hash(key.Password)});
    return token;
}

// Kept in memory only, for a login while the database can't be written.
std::string PlayerKeys::GiveUnwrittenToken(const std::string& id) {
    const std::lock_guard lock(_mutex);
    return _unwrittenTokens[id] = NewSecret();
}

void PlayerKeys::ForgetUnwrittenToken(const std::string& id) {
    const std::lock_guard lock(_mutex);
    _unwrittenTokens.erase(id);
}

std::string PlayerKeys::WhoHolds(const std::string& token) {
    if (token.empty()) return "";
    {
        const std::lock_guard lock(_mutex);
        for (const auto& [player, given] : _unwrittenTokens)
            if (SameSecret(given, token)) return player;
    }
    const auto found = _database.Run("SELECT id FROM players WHERE token = ?", {Hash(token)});
    return found.empty() ? "" : found[0][0];
}

}  // namespace server
