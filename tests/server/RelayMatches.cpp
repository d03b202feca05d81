#include "server/relay/RelayMatches.h"

#include <gtest/gtest.h>

#include <memory>

#include "protocol/relay/Message.h"

using namespace server;
using engine::Json;
using vexa::Message;

struct Searching : RelayGuest {
    Json Match;

    Searching(RelayMatches& matches, int user, const std::string& pings = "[]") {
        matches.Add(*this);
        const std::string join =
            R"({"Room":"x","ClientData":{"User":[{"Id":)" + std::to_string(user) + R"(}],"Pings":[)" + pings + "]}}";
        const std::string text = Message::Compress(join);
        matches.Receive(*this, {text, Message::CommandPacket});
    }
    void Send(std::string_view framed) override {
        Match = engine::ParseJson(*Message::Decompress(framed.substr(0, framed.size() - 1))).Value;
    }
};

static Json Relays() {
    return engine::ParseJson(R"([{"Id":1,"Host":"far","GamePort":6000},{"Id":2,"Host":"near","GamePort":6100}])").Value;
}

TEST(RelayMatches, TwoWhoSearchMeetOnTheRelayNearestToBoth) {
    RelayMatches matches(Relays());
    Searching first(matches, 7, R"([{"Id":1,"Ping":10},{"Id":2,"Ping":60}])");
    matches.Match(100);
    matches.Match(1000);
    EXPECT_TRUE(first.Match.IsNull());  // nobody is matched with himself
    Searching second(matches, 9, R"([{"Id":1,"Ping":200},{"Id":2,"Ping":50}])");
    matches.Match(1000);
    EXPECT_TRUE(first.Match.IsNull());  // somebody else may still come
    matches.Match(1000 + RelayMatches::LongestGathering);
    EXPECT_TRUE(first.Match.At("Game.MatchFound").AsBool());
    EXPECT_EQ(first.Match, second.Match);
    EXPECT_EQ(first.Match.At("Game.Server.Host").AsString(), "near");
    EXPECT_EQ(first.Match["Clients"].Text(), "[7,9]");
    EXPECT_TRUE(first.Match.At("Game.Room").AsString().starts_with("2/"));
    EXPECT_EQ(matches.Waiting(), 0u);
}

TEST(RelayMatches, WhoLeavesIsNotSentToARace) {
    RelayMatches matches(Relays());
    Searching first(matches, 1), second(matches, 2), third(matches, 3);
    matches.Match(0);
    matches.Leave(first);
    matches.Match(10);
    EXPECT_TRUE(first.Match.IsNull());
    EXPECT_EQ(second.Match["Clients"].Text(), "[2,3]");
}

TEST(RelayMatches, AFullGridStartsAtOnce) {
    RelayMatches matches(Relays());
    std::vector<std::unique_ptr<Searching>> players;
    for (int i = 1; i <= 8; ++i) players.push_back(std::make_unique<Searching>(matches, i));
    matches.Match(0);
    EXPECT_EQ(players[5]->Match["Clients"].Size(), RelayMatches::Cars);
    EXPECT_TRUE(players[6]->Match.IsNull());
    EXPECT_EQ(matches.Waiting(), 2u);
}

TEST(RelayMatches, ARelayThatIsSwitchedOffGetsNoRace) {
    RelayMatches matches(
        engine::ParseJson(R"([{"Id":1,"Host":"off","IsEnabled":false},{"Id":2,"Host":"on","IsEnabled":true}])").Value);
    Searching first(matches, 1), second(matches, 2);  // neither has measured a relay yet
    matches.Match(0);
    matches.Match(RelayMatches::LongestGathering);
    EXPECT_EQ(first.Match.At("Game.Server.Host").AsString(), "on");
}
