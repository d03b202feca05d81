#pragma once

#include <string>
#include <vector>

#include "server/Database.h"

namespace server {

// Friendships: two are friends once both have said so.
class Friends {
public:
    explicit Friends(Database& database);

    std::vector<std::string> Of(const std::string& player);
    // The players that have invited this one and wait for his answer.
    std::vector<std::string> Inviting(const std::string& player);
    bool AreFriends(const std::string& player, const std::string& other);

    // Makes them friends when the other has invited him already. False for the player himself, and when he has too many
    // friends and invitations.
    bool Invite(const std::string& player, const std::string& other);
    // Does nothing without an invitation, or when he has too many friends.
    void Accept(const std::string& player, const std::string& inviter);
    // Ends the friendship, or drops the invitation that one of the two has sent.
    void Remove(const std::string& player, const std::string& other);

private:
    Database& _database;
};

}  // namespace server
