#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "backend/OrvelHTTPManager.h"
#include "backend/second/Backend.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Files.h"
#include "server/start/LocalServer.h"

using namespace vexa;

namespace {

class PlayerOfTest : public SignedInPlayer {
public:
    std::string Account = "ann";
    std::string Id() override { return Account; }
    std::string Name() override { return Account; }
    User AsUser() override {
        User user;
        user.UserName = user.PublicUsername = Account;
        user.UserData = Json::Object();
        return user;
    }
};

template <class Condition>
bool Happens(Condition condition) {
    for (int frame = 0; frame < 3000 && !condition(); ++frame) {
        World::Instance().Frame(0.01f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
}

class SecondBackendClient : public testing::Test {
protected:
    void SetUp() override {
        SignedInPlayer::Bind(player);
        EnvironmentSettings::Active().BackendIsHttps = true;
    }
    void TearDown() override { World::Instance().Clear(); }
    void UseServer(const server::LocalServer& running) {
        while (!running.IsReady()) std::this_thread::yield();
        _gameServer = "https://127.0.0.1:" + std::to_string(running.GamePort());
        EnvironmentSettings::Active().BackendPort = running.BackendPort();
        OrvelHTTPManager::TrustedCertificate = running.CertificateFile();
    }

    // Makes a new player on the game server. With his token, the other server knows him, too.
    void LogIn() {
        HttpRequest login;
        login.Url = _gameServer + Endpoints::LOGIN;
        login.Method = "POST";
        login.Body = R"({"D":{"_id":"","PPW":"","PW":""}})";
        login.TrustedCertificate = OrvelHTTPManager::TrustedCertificate;
        player.Account = "";
        Http::Send(std::move(login), [this](const HttpAnswer& answer) {
            const Json record = ParseJson(answer.Body).Value;
            player.Account = record["_id"].AsString();
            OrvelHTTPManager::AuthenticationToken = record["AD"]["T"].AsString();
        });
        ASSERT_TRUE(Happens([this] { return !player.Account.empty(); }));
    }

    PlayerOfTest player;

private:
    std::string _gameServer;
};

TEST(CachedItem, IsRenewedOnceItIsTooOld) {
    int updates = 0, replaced = -1;
    CachedItem<std::optional<int>> item(0, [&] { return ++updates; });
    item.AfterUpdateFunc = [&](const auto& old, const auto&) { replaced = *old; };
    EXPECT_EQ(item.Item(), 0);
    item.CacheTimeSeconds = -1;  // any value is too old now
    EXPECT_EQ(item.Item(), 1);
    EXPECT_EQ(replaced, 0);
    EXPECT_FALSE(CachedItem<std::optional<int>>().Item()) << "it has no function that makes a value";
}

TEST_F(SecondBackendClient, LogsInAgainWhenAnotherAccountPlays) {
    const server::LocalServer running({.Folder = Files::Data() / "server", .GamePort = 0, .BackendPort = 0});
    UseServer(running);
    LogIn();
    auto& backend = Object::Create("Backend").Add<Backend>();
    ASSERT_TRUE(Happens([&] { return backend.HasLoggedIn && backend.Me.Id > 0; }));
    const int first = backend.Me.Id;
    LogIn();
    ASSERT_TRUE(
        Happens([&] { return backend.HasLoggedIn && backend.Me.UserName == player.Account && backend.Me.Id > 0; }));
    EXPECT_NE(backend.Me.Id, first);
    bool isAnswered = false;
    backend.GetEvents([&](const EventResponse* events) { isAnswered = events && events->CurrentEvent; });
    EXPECT_TRUE(Happens([&] { return isAnswered; }));
}

TEST_F(SecondBackendClient, NothingIsSentToAServerThatIsNotThere) {
    EnvironmentSettings::Active().BackendPort = 1;  // no server answers there
    auto& backend = Object::Create("Backend").Add<Backend>();
    int tries = 0;
    const int listener = Backend::OnLogin.Add([&](bool success) {
        EXPECT_FALSE(success);
        ++tries;
    });
    ASSERT_TRUE(Happens([&] { return tries == 2; })) << "a failed login is tried again";
    bool isAnswered = false;
    backend.GetEvents([&](const EventResponse*) { isAnswered = true; });
    EXPECT_FALSE(isAnswered);
    EXPECT_FALSE(backend.IsRequesting()) << "nothing is sent before the login";
    Backend::OnLogin.Remove(listener);
}

}  // namespace
