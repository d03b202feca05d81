#pragma once

#include <optional>
#include <string>

#include "protocol/ServiceRecords.h"
#include "server/Database.h"

namespace server {

// Stands in for the services outside the game at which players have accounts: it gives out tokens and tells whose they
// are. It also keeps which of these accounts belongs to which player.
class Logins {
public:
    explicit Logins(Database& database);

    // A name that nobody has becomes a new account. Empty for a wrong password.
    vexa::LoginTokenDTO LogIn(const vexa::LoginRequestDTO& request, std::int64_t now);
    // Does that service confirm that the bearer of the token is this user?
    bool Confirms(vexa::LoginService service, const std::string& user, const std::string& token, std::int64_t now);

    // Empty when no player is linked.
    std::string PlayerOf(vexa::LoginService service, const std::string& user);
    // Takes the link from whoever had it.
    void Link(vexa::LoginService service, const std::string& user, const std::string& player);
    void Unlink(vexa::LoginService service, const std::string& user);

private:
    Database& _database;
};

}  // namespace server
