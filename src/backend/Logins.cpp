#include "backend/Logins.h"

#include "backend/OrvelHTTPManager.h"
#include "engine/base/Describe.h"
#include "engine/base/DescribeValues.h"
#include "engine/base/Preferences.h"

namespace vexa {

static constexpr const char* ServerOfPlayer = "LOGINSERVER";
static constexpr const char* OtherLogins = "LOGINS";
static constexpr std::size_t MostKept = 20;  // all fit into one call

static std::vector<Logins::Login> All() {
    auto all = FromJson<std::vector<Logins::Login>>(ParseJson(Preferences::GetSecret(OtherLogins)).Value);
    // One from before there were several belongs to the first server that knows it.
    const std::string id = OrvelHTTPManager::PlayerId(), password = OrvelHTTPManager::Password();
    if (!id.empty()) all.insert(all.begin(), {Preferences::GetSecret(ServerOfPlayer), id, password});
    return all;
}

void Logins::Use(const std::string& id, const std::string& password) {
    std::vector<Login> others = All();
    std::erase_if(others, [&](const Login& login) { return login.Id == id; });
    if (others.size() > MostKept) others.resize(MostKept);
    Preferences::SetSecret(OtherLogins, ToJson(others).Text());
    Preferences::SetSecret(ServerOfPlayer, Server);
    OrvelHTTPManager::SetPlayerId(id);
    OrvelHTTPManager::SetPassword(password);
}

std::vector<Logins::Login> Logins::Offered() {
    std::vector<Login> logins = All();
    std::erase_if(logins,
                  [](const Login& login) { return !IsOwnServer && !login.Server.empty() && login.Server != Server; });
    return logins;
}

}  // namespace vexa
