#pragma once

#include <map>
#include <mutex>
#include <string>

#include "server/Database.h"

namespace server {

// How players prove who they are. At a login they show a password, and each of their devices has its own. In every
// later call they show the access token that the login gave them. The database holds only hashes of both.
class PlayerKeys {
public:
    explicit PlayerKeys(Database& database);

    static std::string NewSecret();
    static std::string Hash(const std::string& secret);

    struct Key {
        std::string Id, Password;
    };
    bool Opens(const Key& key);
    // Makes another password for the player, for a new device of his. When he has too many passwords, the one that was
    // used the longest time ago is dropped.
    std::string AddPassword(const std::string& id);

    // Called within the transaction of a login: notes that the password was used, and gives a new access token.
    std::string GiveToken(const Key& key);
    // Gives a new access token while the database can't be written. The token is valid until the player's next login,
    // or until the server ends.
    std::string GiveUnwrittenToken(const std::string& id);
    void ForgetUnwrittenToken(const std::string& id);
    // The player to whom the access token was given; empty for a token that isn't valid (any more).
    std::string WhoHolds(const std::string& token);

private:
    Database& _database;
    std::mutex _mutex;
    std::map<std::string, std::string> _unwrittenTokens;  // by player
};

}  // namespace server
