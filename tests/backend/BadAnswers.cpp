#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "backend/GameConfig.h"
#include "backend/ServerAPI.h"
#include "core/popups/PopUpManager.h"
#include "core/popups/PopupNotification.h"
#include "core/ports/SignedInPlayer.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Files.h"
#include "engine/ui/text/Text.h"
#include "server/http/Listener.h"

using namespace vexa;

namespace {

// A client, and a server that answers as each test wants.
class BadAnswers : public testing::Test {
protected:
    BadAnswers() {
        const auto certificate = server::Certificate::In(Files::Data());
        OrvelHTTPManager::TrustedCertificate = certificate.ForClients;
        _listener = std::make_unique<server::Listener>(
            [this](const server::HttpCall& call) {
                if (call.Path == "/test") return server::HttpReply{200, Greeting};
                Heard = call.Token + " " + call.Body;
                ++Calls;
                Holds.wait(true);  // until it is false
                return Reply;
            },
            &certificate);
        EnvironmentSettings::Active().GameServerPort = _listener->Start("127.0.0.1", 0);
        _popup = Object::Create("Popups").Add<PopUpManager>().GetPopup<PopupNotification>();
        _client = &Object::Create("Client").Add<OrvelHTTPManager>();
    }
    ~BadAnswers() override {
        OrvelHTTPManager::CallTimeOut = 20;
        OrvelHTTPManager::LongestAnswer = 16 << 20;
        World::Instance().Clear();
        _listener.reset();
    }

    template <class Condition>
    static bool Happens(Condition condition) {
        for (int frame = 0; frame < 20000 && !condition(); ++frame) {
            World::Instance().Frame(0.05f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    bool PopupOpens() {
        return Happens([this] { return _popup->Owner().IsActive(); });
    }
    // The notice's title, "|", and its error code, if it shows one.
    std::string Shown() const {
        const std::string code = _popup->inspErrorCode->Owner().IsActive() ? _popup->inspErrorCode->Value : "";
        return _popup->inspPopUpTitle->Value + "|" + code;
    }
    // The title and the code of the notice that opens after such an answer; empty when the answer counts as good.
    std::string After(server::HttpReply reply) {
        Reply = std::move(reply);
        Calls = 0;
        bool answered = false;
        ServerAPI::PlayerAPI::GetAIOpponents([&](const auto&) { answered = true; });
        EXPECT_TRUE(Happens([&] { return answered || _popup->Owner().IsActive(); }));
        if (answered) return "";
        const std::string shown = Shown();
        _popup->Deactivate();
        return shown;
    }
    bool Connect() {
        bool connected = false;
        const int listener = OrvelHTTPManager::OnConnectedEvent.Add([&](bool) { connected = true; });
        _client->Init();
        Happens([&] { return connected || _popup->Owner().IsActive(); });
        OrvelHTTPManager::OnConnectedEvent.Remove(listener);
        return connected;
    }

    // The answer to a handshake.
    std::string Greeting = R"({"version":"1","cv":{"android":["1.0.0","1.0.1"]},"time":1700000000})";
    server::HttpReply Reply;          // the answer to any other call
    std::string Heard;                // token and body of the last of these calls
    std::atomic<bool> Holds = false;  // keeps their answers back
    std::atomic<int> Calls = 0;
    PopupNotification* _popup = nullptr;
    OrvelHTTPManager* _client = nullptr;
    std::unique_ptr<server::Listener> _listener;
};

TEST_F(BadAnswers, TheNoticeOpensAgainInTheNextScene) {
    Reply = {500, "{}"};
    ServerAPI::PlayerAPI::GetAIOpponents([](const auto&) {});
    ASSERT_TRUE(PopupOpens());
    PopUpManager::Instance()->Owner().DestroyNow();
    _popup = Object::Create("Next scene").Add<PopUpManager>().GetPopup<PopupNotification>();
    EXPECT_TRUE(PopupOpens());
}

TEST_F(BadAnswers, ASettingWithoutANumberIsLeftOut) {
    Greeting.insert(1, R"("settings":{"TutorialCupABTest":1,"CoinBaseMultiplier":"many"},)");
    ASSERT_TRUE(Connect());
    EXPECT_EQ(GameConfig::RemoteSetting("TutorialCupABTest"), 1.0f);
    EXPECT_FALSE(GameConfig::RemoteSetting("CoinBaseMultiplier"));
    GameConfig::RemoteSettings.clear();
}

TEST_F(BadAnswers, OpenANoticeWithTheErrorsCode) {
    ASSERT_TRUE(Connect());
    OrvelHTTPManager::LongestAnswer = 1 << 20;
    const std::string lost = "Connection lost|Error code ";  // the code is 2 when the answer names none
    const struct {
        server::HttpReply Reply;
        std::string Shown;
    } cases[] = {
        {{200, "[]"}, ""},
        {{200, R"([{"_id":7,"W":"x","P":{"LT":[null,{"A":1e99}]}}])"}, ""},
        {{200, ""}, lost + "2"},
        {{200, R"([{"_id":"a")"}, lost + "2"},
        {{200, std::string(200000, '[')}, lost + "2"},
        {{500, "<html>"}, lost + "2"},
        {{400, R"({"message":"no","status":400})"}, lost + "2"},
        {{400, R"({"message":"no","status":400,"errorType":14})"}, lost + "14"},
        {{400, R"({"message":"no","status":400,"errorType":-3})"}, lost + "-3"},
        {{400, R"({"message":"no","status":400,"errorType":1000})"}, "Connection lost|"},  // 1000 hides the code
        {{426, R"({"message":"old","status":426,"errorType":0})"}, "A new version is out|"},
        {{200, std::string(2 << 20, ' ')}, lost + "2"},  // longer than LongestAnswer
    };
    for (const auto& [reply, shown] : cases) EXPECT_EQ(After(reply), shown) << reply.Body.substr(0, 60);
    EXPECT_EQ(Calls, 6) << "after an answer that is too long, the call is sent five more times";
}

TEST_F(BadAnswers, AboutTheAccountAreOnlyToldWhenItPlaysElsewhere) {
    ASSERT_TRUE(Connect());
    // The id in the account that the callback gets, or the notice that opens instead.
    const auto ask = [&](server::HttpReply reply) {
        Reply = std::move(reply);
        std::optional<std::string> found;
        ServerAPI::AccountAPI::GetAccount([&](const auto& result) { found = result.Data.Id; }, {},
                                          /*facebook=*/false, /*recover=*/false);
        EXPECT_TRUE(Happens([&] { return found || _popup->Owner().IsActive(); }));
        return found.value_or(Shown());
    };
    EXPECT_EQ(ask({200, R"({"_id":"ada"})"}), "ada");
    for (const char* nonsense : {"", "<html>", "[7]", R"({"_id":7,"P":"x"})"}) EXPECT_EQ(ask({200, nonsense}), "");
    EXPECT_EQ(ask({400, R"({"message":"the server failed","errorType":2})"}), "");
    EXPECT_EQ(ask({401, R"({"message":"log in again","errorType":1})"}), "Playing elsewhere|");
}

TEST_F(BadAnswers, CallsHaveTheFormThatTheServerExpects) {
    ASSERT_TRUE(Connect());
    const auto sent = [this](auto call) {
        Calls = 0;
        call();
        Happens([this] { return Calls > 0; });
        return Heard;
    };
    Reply = {200, "{}"};
    struct : SignedInPlayer {
        std::string Id() override { return "me"; }
        int Rank() override { return 2; }
        int CareerTrophies() override { return 300; }
    } caller;
    SignedInPlayer::Bind(caller);
    OrvelHTTPManager::AuthenticationToken = "";
    EXPECT_EQ(sent([] { ServerAPI::LeaderboardAPI::GetTopPlayers({}, 20, 0, SearchTypes::Global); }),
              R"( {"$id":"1","D":{"L":20,"S":0,"T":0,"CC":null}})");
    OrvelHTTPManager::AuthenticationToken = "token";
    PlayerDTO player;
    player.TeamInformation.emplace();
    EXPECT_EQ(sent([&] { ServerAPI::PlayerAPI::SyncPlayer({}, player); }),
              R"(token {"$id":"1","D":{"$id":"2","_id":"me","NP":false,"TI":{"$id":"3","TID":"","TN":""},"CV":12}})")
        << "12 is PlayerDataContentVersion";
    UnfinishedGhostDTO ghost;
    EXPECT_NE(sent([&] { ServerAPI::UnfinishedGhostAPI::PostABGhost({}, ghost); }).find(R"("RT":6)"), std::string::npos)
        << "6 is RaceType::AB";
    TeamSearchFilter filter;
    EXPECT_NE(sent([&] { ServerAPI::TeamAPI::Find({}, filter); }).find(R"("PT":300)"), std::string::npos)
        << "the player's trophies";
    OrvelHTTPManager::AuthenticationToken = "";
}

TEST_F(BadAnswers, AnAnswerThatNeverComesTimesOut) {
    ASSERT_TRUE(Connect());
    OrvelHTTPManager::CallTimeOut = 0.1;
    Holds = true;
    EXPECT_EQ(After({200, "[]"}), "Connection lost|Error code 408");
    Holds = false;
    Holds.notify_all();
}

TEST_F(BadAnswers, ABadAnswerToTheHandshakeKeepsThePlayerOut) {
    const std::pair<const char*, const char*> greetings[] = {
        // The list must hold the game's own version, 1.0.1. Similar ones don't count.
        {R"({"version":"1","cv":{"android":["1.0.10","1.0"]},"time":1700000000})", "A new version is out|"},
        {R"({"version":"1","cv":{"android":[]},"time":1700000000})", "A new version is out|"},
        {"{}", "Connection lost|"},
        {"nonsense", "Connection lost|"},
    };
    for (const auto& [greeting, shown] : greetings) {
        Greeting = greeting;
        EXPECT_FALSE(Connect()) << greeting;
        EXPECT_EQ(Shown(), shown) << greeting;
        _popup->Deactivate();
    }
}

TEST_F(BadAnswers, AServerWithAnotherCertificateIsNotTrusted) {
    const std::filesystem::path other = Files::Data() / "other";
    std::filesystem::create_directories(other);
    OrvelHTTPManager::TrustedCertificate = server::Certificate::In(other).ForClients;
    EXPECT_FALSE(Connect());
    EXPECT_EQ(Shown(), "The garage is closed|");
    EXPECT_NE(_popup->inspPopUpMessage->Value.find(OrvelHTTPManager::TrustedCertificate.string()), std::string::npos);
}

TEST_F(BadAnswers, AMissingServerIsToldToThePlayer) {
    _listener.reset();
    EXPECT_FALSE(Connect());
    EXPECT_EQ(Shown(), "The garage is closed|");
}

}  // namespace
