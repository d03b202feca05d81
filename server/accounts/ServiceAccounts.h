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

    // A name that nobody has becomes a new account. The answer is empty when the password is wrong. After many wrong
    // passwords it is empty for the right one, too.
    vexa::LoginTokenDTO LogIn(const vexa::LoginRequestDTO& request, const std::string& address, std::int64_t now);
    // True when the token belongs to that user and is still valid. A new token is valid for a month. Once half of the
    // month is over, the next call that confirms the token makes it valid for a whole month again.
    bool Confirms(vexa::LoginService service, const std::string& user, const std::string& token, std::int64_t now);

    // Empty when no player is linked.
    std::string PlayerOf(vexa::LoginService service, const std::string& user);
    // False when the account belongs to another player: then `Unlink` must be called first, with that player.
    bool Link(vexa::LoginService service, const std::string& user, const std::string& player);
    // False when the account doesn't belong to that player.
    bool Unlink(vexa::LoginService service, const std::string& user, const std::string& player);

private:
    // Makes the token with that hash valid for a month from now.
    void Prolong(const std::string& hash, std::int64_t now);
    // Called before a password is checked: counts it as a wrong one, which LogIn takes back when the password is right.
    // False when there were too many wrong passwords already.
    bool CountTry(const std::string& account, const std::string& address, std::int64_t now);

    // A limit such as {8, 600} allows 8 tries within 600 seconds.

    // Wrong passwords for one account from one address. Without the limit for a whole day, a password of four figures
    // would be found within nine days.
    Brake _ofAccountAtAddress{8, 600}, _ofAccountAtAddressInDay{40, 86400};
    // Wrong passwords from one address, for all accounts together.
    Brake _ofAddress{40, 600};
    // Wrong passwords for one account, from all addresses together. The limit is high, because it also keeps out the
    // owner of the account while somebody else guesses.
    Brake _ofAccount{200, 3600};
    // New accounts from one address: nobody shall take all the names that others may want.
    Brake _newOfAddress{50, 86400};
    Database& _database;
};

}  // namespace server
