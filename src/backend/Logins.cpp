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
static constexpr const char* ServerOfPlayer = "LOGINSERVER";  // earlier versions kept the last login apart

static void Write(const std::vector<Logins::Login>& all) {
    Preferences::SetSecret(AllLogins, ToJson(all).Text());
    Preferences::SetSecret(ServerOfPlayer, "");
}

// All logins, the latest used first. A login that an earlier version kept apart joins them.
static std::vector<Logins::Login> All() {
    auto all = FromJson<std::vector<Logins::Login>>(ParseJson(Preferences::GetSecret(AllLogins)).Value);
    const std::string server = Preferences::GetSecret(ServerOfPlayer);
    const bool hasApart = all.empty() || !server.empty();  // the oldest logins name no server
    if (!hasApart) return all;
    const std::string id = OrvelHTTPManager::PlayerId(), password = OrvelHTTPManager::Password();
    if (id.empty() || password.empty()) return all;
    all.insert(all.begin(), {.Server = server, .Id = id, .Password = password});
    Write(all);
    return all;
}

Logins::Login Logins::Here() {
    const std::vector<Login> all = All();
    const auto isSame = [](const std::string& kept, const std::string& here) { return !here.empty() && kept == here; };
    // A server is known by its key, or by its address if it got a new key. Failing both, a login of an earlier version
    // may be the right one, as that doesn't say where it belongs.
    auto found = std::ranges::find_if(all, [&](const Login& login) { return isSame(login.Server, Server); });
    if (found == all.end())
        found = std::ranges::find_if(all, [&](const Login& login) { return isSame(login.Address, Address); });
    if (found == all.end())
        found = std::ranges::find_if(all, [](const Login& login) { return !login.IsOfKnownServer(); });
    return found == all.end() ? Login() : *found;
}

Logins::Login Logins::Of(const std::string& id) {
    const std::vector<Login> all = All();
    const auto found = std::ranges::find(all, id, &Login::Id);
    return found == all.end() ? Login() : *found;
}

// True for equal addresses. Earlier versions kept a folder's whole path, of which only the last name counts. A login
// with such a path is found by its server's key in Here().
static bool IsSamePlace(const std::string& kept, const std::string& here) {
    const auto folder = [](const std::string& address) { return std::filesystem::path(address).filename(); };
    return kept == here || (kept.starts_with('/') && folder(kept) == folder(here));
}

bool Logins::MayBeHere(const Login& login) {
    return (!Server.empty() && login.Server == Server) || (!Address.empty() && IsSamePlace(login.Address, Address));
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
