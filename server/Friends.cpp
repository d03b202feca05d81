#include "server/Friends.h"

#include "server/Caller.h"

namespace server {

// The most friends and sent invitations, counted together, of one player. Also the most invitations that he is shown.
static constexpr int MostOfPlayer = 100;
// The most open invitations to one player that come from the same address, whichever players send them.
static constexpr int MostOfAddress = 5;

Friends::Friends(Database& database) : _database(database) {
    // A row says that one player wants the other as a friend: friends have both rows.
    _database.Run(
        "CREATE TABLE IF NOT EXISTS friends (player TEXT NOT NULL, other TEXT NOT NULL, PRIMARY KEY (player, other))");
    _database.Run("CREATE INDEX IF NOT EXISTS friends_by_other ON friends (other)");
    _database.AddColumn("friends", "home", "TEXT NOT NULL DEFAULT ''");
}

static std::vector<std::string> FirstColumn(const std::vector<Database::Row>& rows) {
    std::vector<std::string> names;
    for (const auto& row : rows) names.push_back(row[0]);
    return names;
}

std::vector<std::string> Friends::Of(const std::string& player) {
    return FirstColumn(
        _database.Run("SELECT f.other FROM friends f JOIN friends b ON b.player = f.other AND b.other = f.player "
                      "WHERE f.player = ? ORDER BY f.rowid",
                      {player}));
}

std::vector<std::string> Friends::Inviting(const std::string& player) {
    return FirstColumn(
        _database.Run("SELECT player FROM friends f WHERE other = ? AND NOT EXISTS "
                      "(SELECT 1 FROM friends WHERE player = f.other AND other = f.player) ORDER BY rowid DESC LIMIT ?",
                      {player, MostOfPlayer}));
}

bool Friends::AreFriends(const std::string& player, const std::string& other) {
    return _database
               .Run("SELECT 1 FROM friends WHERE (player = ? AND other = ?) OR (player = ? AND other = ?)",
                    {player, other, other, player})
               .size() == 2;
}

bool Friends::Invite(const std::string& player, const std::string& other) {
    if (player == other) return false;
    return _database.Transaction([&] {
        const auto sent =
            _database.Run("SELECT count(*) FROM friends WHERE player = ? AND other != ?", {player, other});
        if (NumberIn<int>(sent[0][0]) >= MostOfPlayer) return false;
        const std::string home = Caller::AddressHash();  // stands for the address from which he invites
        _database.Run("INSERT OR IGNORE INTO friends (player, other, home) VALUES (?, ?, ?)", {player, other, home});
        // The latest invitations from one address take the place of earlier ones. With LIMIT -1, all rows behind the
        // first MostOfAddress go.
        if (!home.empty())
            _database.Run(
                "DELETE FROM friends WHERE rowid IN (SELECT rowid FROM friends f WHERE other = ? AND home = ? "
                "AND NOT EXISTS (SELECT 1 FROM friends WHERE player = f.other AND other = f.player) "
                "ORDER BY rowid DESC LIMIT -1 OFFSET ?)",
                {other, home, MostOfAddress});
        return true;
    });
}

// Two players who have invited each other are friends.
void Friends::Accept(const std::string& player, const std::string& inviter) {
    if (!_database.Run("SELECT 1 FROM friends WHERE player = ? AND other = ?", {inviter, player}).empty())
        Invite(player, inviter);
}

void Friends::Remove(const std::string& player, const std::string& other) {
    // Rows may be changed only in a transaction, even by a single statement.
    _database.Transaction([&] {
        _database.Run("DELETE FROM friends WHERE (player = ? AND other = ?) OR (player = ? AND other = ?)",
                      {player, other, other, player});
    });
}

}  // namespace server
