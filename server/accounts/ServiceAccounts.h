#pragma once

#include <string>

#include "protocol/ServiceRecords.h"
#include "server/Brake.h"
#include "server/Database.h"

namespace server {

// Stands in for the services outside the game at which players have accounts: it gives out tokens and tells whose they
// are. It also keeps which of these accounts belongs to which player.
class ServiceAccounts {
public:
    explicit ServiceAccounts(Database& database);

    // A name that nobody has becomes a new account. Empty for a wrong password. After many wrong ones the answer is
    // empty for the right one, too.
    vexa::LoginTokenDTO LogIn(const vexa::LoginRequestDTO& request, const std::string& address, std::int64_t now);
    // True when the token is that user's. It lasts for a month; a use in the second half of that gives it a whole month
    // again.
    bool Confirms(vexa::LoginService service, const std::string& user, const std::string& token, std::int64_t now);

    // Empty when no player is linked.
    std::string PlayerOf(vexa::LoginService service, const std::string& user);
    // False when the account belongs to another player: then `Unlink` must be called first, with that player.
    bool Link(vexa::LoginService service, const std::string& user, const std::string& player);
    // False when the account doesn't belong to that player.
    bool Unlink(vexa::LoginService service, const std::string& user, const std::string& player);

private:
    void Prolong(const std::string& hash, std::int64_t now);  // the token with that hash
    // False when there were too many wrong passwords. This try counts as one until its password is found right.
    bool CountTry(const std::string& account, const std::string& address, std::int64_t now);

    // Wrong passwords for one account from one address: how many in how many seconds. Without the second limit, a
    // password of four figures would be found within a week.
    Brake _ofBoth{8, 600}, _ofBothInDay{40, 86400};
    Brake _ofAddress{40, 600};       // wrong passwords from one address, for all accounts
    Brake _ofAccount{200, 3600};     // for one account: so many that guesses hardly ever keep the owner out
    Brake _newOfAddress{50, 86400};  // new accounts from one address: nobody takes all names that others may want
    Database& _database;
};

}  // namespace server
