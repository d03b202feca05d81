#pragma once

#include <string>
#include <vector>

#include "server/Database.h"

namespace server {

// Friendships: two are friends once both have said so. There is a limit for each player: his friends and the
// invitations that he has sent are counted together.
class Friends {
public:
    explicit Friends(Database& database);

    std::vector<std::string> Of(const std::string& player);
    // The players that have invited this one and wait for his answer.
    std::vector<std::string> Inviting(const std::string& player);
    bool AreFriends(const std::string& player, const std::string& other);

    // `player` invites `other`. If `other` has invited `player` before, the two are friends at once. False, with
    // nothing done, when both are the same player, or when `player` has reached his limit.
    bool Invite(const std::string& player, const std::string& other);
    // The two become friends. Nothing happens when `inviter` hasn't invited `player`, or when `player` has reached his
    // limit.
    void Accept(const std::string& player, const std::string& inviter);
    // Ends the friendship, or drops the invitation that one of the two has sent.
    void Remove(const std::string& player, const std::string& other);

private:
    Database& _database;
};

}  // namespace server
