#include "server/accounts/ServiceAccounts.h"

#include "engine/base/text/Codec.h"
#include "server/Names.h"

namespace server {

using engine::HexText, engine::Sha256;
using vexa::LoginService;

static constexpr std::int64_t TokenLasts = 30 * 86400;                                        // seconds
static constexpr std::size_t LongestName = 100, ShortestPassword = 4, LongestPassword = 100;  // bytes
static constexpr int MostDevices = 100;                                                       // tokens of one account
static constexpr int HashRounds = 20000;  // so many because people's passwords are short

ServiceAccounts::ServiceAccounts(Database& database) : _database(database) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS login_users (service INTEGER NOT NULL, name TEXT NOT NULL COLLATE NOCASE, "
        "id TEXT NOT NULL, salt TEXT NOT NULL, password TEXT NOT NULL, player TEXT, PRIMARY KEY (service, name))");
    _database.Run("CREATE UNIQUE INDEX IF NOT EXISTS login_users_by_id ON login_users (service, id)");
    _database.Run(
        "CREATE TABLE IF NOT EXISTS login_tokens (token TEXT PRIMARY KEY, service INTEGER NOT NULL, id TEXT NOT NULL, "
        "ends INTEGER NOT NULL)");
    _database.Run("CREATE INDEX IF NOT EXISTS login_tokens_by_id ON login_tokens (service, id)");
    _database.Run("DROP INDEX IF EXISTS login_tokens_by_end");  // of an earlier version
}

static std::string SlowHash(const std::string& password, const std::string& salt) {
    std::string hash = salt + password;
    for (int i = 0; i < HashRounds; ++i) hash = Sha256(hash + salt);
    return HexText(hash);
}

// The name under which the tries for one account from one address are counted.
static std::string AccountAtAddress(const std::string& account, const std::string& address) {
    return account + " " + address;
}

bool ServiceAccounts::CountTry(const std::string& account, const std::string& address, std::int64_t now) {
    // The address is checked first. Once it has used up its tries, the other checks are skipped, so that they don't
    // have to remember each further name that somebody tries from this address.
    const std::string accountAtAddress = AccountAtAddress(account, address);
    return _ofAddress.Take(address, now) && _ofAccountAtAddress.Take(accountAtAddress, now) &&
           _ofAccountAtAddressInDay.Take(accountAtAddress, now) && _ofAccount.Take(account, now);
}

vexa::LoginTokenDTO ServiceAccounts::LogIn(const vexa::LoginRequestDTO& request, const std::string& address,
                                           std::int64_t now) {
    const bool isSound = !request.Name.empty() && request.Name.size() <= LongestName &&
                         request.Password.size() >= ShortestPassword && request.Password.size() <= LongestPassword;
    if (!isSound) return {};
    const int service = static_cast<int>(request.Service);
    const auto known = _database.Run("SELECT id, salt, password FROM login_users WHERE service = ? AND name = ?",
                                     {service, request.Name});
    const bool isNew = known.empty();  // the name becomes an account
    const std::string account = std::to_string(service) + " " + LowerCase(request.Name);
    if (!CountTry(account, address, now) || (isNew && !_newOfAddress.Take(address, now))) return {};
    const std::string salt = isNew ? HexText(engine::SecretBytes(16)) : known[0][1];
    const std::string password = SlowHash(request.Password, salt);
    if (!isNew && !engine::SameSecret(known[0][2], password)) return {};
    // CountTry has counted this login as a wrong password. The password was right, so that is taken back. But a
    // login that makes a new account still counts for its address, which slows down anybody who makes many accounts.
    for (Brake* brake : {&_ofAccountAtAddress, &_ofAccountAtAddressInDay})
        brake->GiveBack(AccountAtAddress(account, address));
    _ofAccount.GiveBack(account);
    if (!isNew) _ofAddress.GiveBack(address);
    return _database.Transaction([&] {
        vexa::LoginTokenDTO login;
        login.UserId = isNew ? HexText(engine::SecretBytes(8)) : known[0][0];
        login.Token = HexText(engine::SecretBytes(32));
        if (isNew) {
            const auto added = _database.Run(
                "INSERT OR IGNORE INTO login_users (service, name, id, salt, password) VALUES (?, ?, ?, ?, ?) "
                "RETURNING id",
                {service, request.Name, login.UserId, salt, password});
            if (added.empty()) return vexa::LoginTokenDTO();  // somebody else has taken the name meanwhile
        }
        _database.Run("INSERT INTO login_tokens (token, service, id, ends) VALUES (?, ?, ?, ?)",
                      {HexText(Sha256(login.Token)), service, login.UserId, now + TokenLasts});
        // Only the newest tokens of an account stay. Those that have ended aren't deleted by their date: a clock that
        // runs ahead would log everybody out.
        _database.Run(
            "DELETE FROM login_tokens WHERE service = ? AND id = ? AND rowid NOT IN (SELECT rowid FROM login_tokens "
            "WHERE service = ? AND id = ? ORDER BY ends DESC, rowid DESC LIMIT ?)",
            {service, login.UserId, service, login.UserId, MostDevices});
        return login;
    });
}

bool ServiceAccounts::Confirms(LoginService service, const std::string& user, const std::string& token,
                               std::int64_t now) {
    if (user.empty()) return false;
    const std::string hash = HexText(Sha256(token));
    const auto found =
        _database.Run("SELECT ends FROM login_tokens WHERE token = ? AND service = ? AND id = ? AND ends >= ?",
                      {hash, static_cast<int>(service), user, now});
    if (found.empty()) return false;
    if (NumberIn<std::int64_t>(found[0][0]) < now + TokenLasts / 2) Prolong(hash, now);
    return true;
}

void ServiceAccounts::Prolong(const std::string& hash, std::int64_t now) try {
    _database.Transaction(
        [&] { _database.Run("UPDATE login_tokens SET ends = ? WHERE token = ?", {now + TokenLasts, hash}); });
} catch (const NotWritten&) {
    // The next call prolongs the token.
}

std::string ServiceAccounts::PlayerOf(LoginService service, const std::string& user) {
    const auto found = _database.Run("SELECT ifnull(player, '') FROM login_users WHERE service = ? AND id = ?",
                                     {static_cast<int>(service), user});
    return found.empty() ? "" : found[0][0];
}

bool ServiceAccounts::Link(LoginService service, const std::string& user, const std::string& player) {
    return _database.Transaction([&] {
        const std::string before = PlayerOf(service, user);
        if (!before.empty() && before != player) return false;
        _database.Run("UPDATE login_users SET player = ? WHERE service = ? AND id = ?",
                      {player, static_cast<int>(service), user});
        return true;
    });
}

bool ServiceAccounts::Unlink(LoginService service, const std::string& user, const std::string& player) {
    return _database.Transaction([&] {
        if (PlayerOf(service, user) != player) return false;
        _database.Run("UPDATE login_users SET player = NULL WHERE service = ? AND id = ?",
                      {static_cast<int>(service), user});
        return true;
    });
}

}  // namespace server
