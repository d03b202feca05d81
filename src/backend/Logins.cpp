#include "backend/Logins.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "backend/OrvelHTTPManager.h"
#include "engine/base/Preferences.h"
#include "engine/base/text/Describe.h"
#include "engine/base/text/DescribeValues.h"

namespace vexa {

static constexpr const char* AllLogins = "LOGINS";
// In earlier versions the list of all logins lacked the one that was used last. They left its id and password to
// OrvelHTTPManager, and stored the key of its server under this name.
static constexpr const char* ServerOfLastLogin = "LOGINSERVER";

static void Write(const std::vector<Logins::Login>& all) {
    Preferences::SetSecret(AllLogins, ToJson(all).Text());
    Preferences::SetSecret(ServerOfLastLogin, "");  // the list is complete now
}

// All logins, the latest used first.
static std::vector<Logins::Login> All() {
    auto all = FromJson<std::vector<Logins::Login>>(ParseJson(Preferences::GetSecret(AllLogins)).Value);
    const std::string server = Preferences::GetSecret(ServerOfLastLogin);
    // When an earlier version has left the key of a server, the login that was used last isn't in the list yet. The
    // oldest versions left no key, but they had no list either.
    const bool mayLackLastLogin = !server.empty() || all.empty();
    if (!mayLackLastLogin) return all;
    const std::string id = OrvelHTTPManager::PlayerId(), password = OrvelHTTPManager::Password();
    if (id.empty() || password.empty()) return all;
    // The missing login is put into the list now. It comes first, because it was used last.
    all.insert(all.begin(), {.Server = server, .Id = id, .Password = password});
    Write(all);
    return all;
}

static bool HasKeyOfThisServer(const Logins::Login& login) {
    return !Logins::Server.empty() && login.Server == Logins::Server;
}

static bool HasAddressOfThisServer(const Logins::Login& login) {
    return !Logins::Address.empty() && login.Address == Logins::Address;
}

// A login of an earlier version may belong to any server.
static bool HasNoServer(const Logins::Login& login) { return !login.IsOfKnownServer(); }

Logins::Login Logins::Here() {
    const std::vector<Login> all = All();
    // The surest sign comes first.
    for (const auto belongsHere : {&HasKeyOfThisServer, &HasAddressOfThisServer, &HasNoServer}) {
        const auto found = std::ranges::find_if(all, belongsHere);
        if (found != all.end()) return *found;
    }
    return {};
}

Logins::Login Logins::Of(const std::string& id) {
    const std::vector<Login> all = All();
    const auto found = std::ranges::find(all, id, &Login::Id);
    return found == all.end() ? Login() : *found;
}

// Earlier versions kept the whole path of the built-in server's folder as its address. The folder may have been moved
// since, so only the last name in the path is compared. Another server's folder may have the same name, so Here
// doesn't go by it.
static bool HasOldAddressOfThisServer(const Logins::Login& login) {
    const auto folder = [](const std::string& address) { return std::filesystem::path(address).filename(); };
    const bool isWholePath = login.Address.starts_with('/');
    return !Logins::Address.empty() && isWholePath && folder(login.Address) == folder(Logins::Address);
}

bool Logins::MayBeHere(const Login& login) {
    return HasKeyOfThisServer(login) || HasAddressOfThisServer(login) || HasOldAddressOfThisServer(login);
}

bool Logins::IsOnlyOne() { return All().size() == 1; }

void Logins::Use(const std::string& id, const std::string& password) {
    std::vector<Login> all = All();
    std::erase_if(all, [&](const Login& login) { return login.Id == id; });
    all.insert(all.begin(), {Server, Address, id, password});
    Write(all);
    OrvelHTTPManager::SetPlayerId(id);
    OrvelHTTPManager::SetPassword(password);
}

}  // namespace vexa
