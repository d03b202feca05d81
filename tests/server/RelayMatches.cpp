#include "server/relay/RelayMatches.h"

#include <gtest/gtest.h>

#include <memory>

#include "protocol/Limits.h"
#include "protocol/relay/Message.h"
#include "server/relay/RelayTicket.h"

using namespace server;
using engine::Json;
using vexa::Message;

struct Searching : RelayGuest {
    Json Match;

    // By default everybody lives alone.
    Searching(RelayMatches& matches, int user, const std::string& pings = "[]", const std::string& address = "")
        : _matches(matches) {
        Address = address.empty() ? std::to_string(user) : address;
        matches.GiveId(*this);
        const std::string join =
            R"({"Room":"x","ClientData":{"User":[{"Id":)" + std::to_string(user) + R"(}],"Pings":[)" + pings + "]}}";
        const std::string text = Message::Compress(join);
        matches.Receive(*this, {text, Message::CommandPacket});
    }
    std::string MatchedRoom() const { return RelayTicket::Read(Match.At("Game.Room").AsString()).Room; }
    // As his game does when he was matched.
    bool Enter(RelayRooms& rooms, const std::string& room) {
        rooms.GiveId(*this);
        const std::string join = Json::Object({{"Room", room}, {"ClientData", Json::Object({{"a", 1}})}}).Text();
        rooms.Receive(*this, {Message::Compress(join), Message::CommandPacket});
        return Room;
    }
    void Send(std::string_view framed) override {
        _matches.BytesSent += framed.size();
        Match = engine::ParseJson(*Message::Decompress(framed.substr(0, framed.size() - 1))).Value;
    }

private:
    RelayMatches& _matches;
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
    EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
    EXPECT_EQ(first.Match.At("Game.Server.Host").AsString(), "near");
    EXPECT_EQ(first.Match["Clients"].Text(), "[7,9]");
    EXPECT_TRUE(first.Match.At("Game.Room").AsString().starts_with("2/"));
    EXPECT_EQ(matches.Waiting(), 0u);
}

TEST(RelayMatches, APlayerThatLeavesIsNotSentToARace) {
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

using Crowd = std::vector<std::unique_ptr<Searching>>;

static Crowd CrowdAt(RelayMatches& matches, int count, const std::string& address) {
    Crowd crowd;
    for (int i = 0; i < count; ++i) crowd.push_back(std::make_unique<Searching>(matches, 99, "[]", address));
    return crowd;
}

TEST(RelayMatches, ThoseOfOneAddressDoNotKeepOthersApart) {
    RelayMatches matches(Relays());
    for (double now = 0; now < 50; now += 10) {
        const Crowd crowd = CrowdAt(matches, 12, "crowded");
        Searching first(matches, 1);
        matches.Match(now);
        Searching second(matches, 2);
        matches.Match(now + 0.3);
        EXPECT_TRUE(first.Match.IsNull()) << "more may come";
        matches.Match(now + RelayMatches::LongestGathering);
        ASSERT_TRUE(second.Match.At("Game.MatchFound").AsBool());
        EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
        EXPECT_EQ(first.Match["Clients"].Size(), RelayMatches::Cars);
        for (const auto& each : crowd) matches.Leave(*each);
    }
}

TEST(RelayMatches, ComingAndGoingHoldsNobodyUp) {
    RelayMatches matches(Relays());
    Searching first(matches, 1), second(matches, 2, "[]", "1");
    for (double now = 0; now <= 2 * RelayMatches::LongestGathering; now += 0.5) {
        Searching restless(matches, 3);
        matches.Match(now);
        matches.Leave(restless);
    }
    EXPECT_TRUE(first.Match.At("Game.MatchFound").AsBool());
}

TEST(RelayMatches, ASchoolRacesByItself) {
    RelayMatches matches(Relays());
    const Crowd school = CrowdAt(matches, 30, "school");
    matches.Match(0);
    EXPECT_TRUE(std::ranges::all_of(school, [](const auto& each) { return each->Match["Clients"].Size() == 6; }));
}

// A family of two, of whom one comes, stays welcome; an address from which nobody comes races alone for a while.
TEST(RelayMatches, AnAddressFromWhichNobodyComesRacesApart) {
    constexpr double Pause = RelayMatches::LongestGathering;
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    const auto isMatched = [&](const std::string& address, double now) {
        Searching one(matches, 1), other(matches, 2, "[]", address);
        matches.Match(now);
        matches.Match(now + Pause);
        matches.Leave(one);
        matches.Leave(other);
        return !one.Match.IsNull();
    };
    Searching here(matches, 1), came(matches, 2, "[]", "family"), lost(matches, 3, "[]", "family");
    const Crowd crowd = CrowdAt(matches, 3, "nobody");
    matches.Match(0);
    matches.Match(Pause);
    for (Searching* each : {&here, &came}) ASSERT_TRUE(each->Enter(rooms, each->Match.At("Game.Room").AsString()));
    EXPECT_TRUE(isMatched("family", 10));
    EXPECT_FALSE(isMatched("nobody", 20));
    EXPECT_TRUE(isMatched("nobody", 20 + RelayMatches::Remembered)) << "it is forgiven";
    for (Searching* each : {&here, &came}) rooms.Leave(*each);
}

TEST(RelayMatches, FriendsMeetWhoeverElseSearchesAllTheTime) {
    constexpr double Apart = 3, Step = 0.2;  // seconds
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    double now = 0;
    auto other = std::make_unique<Searching>(matches, 3);
    const auto pass = [&](double seconds) {
        for (const double end = now + seconds; now < end; now += Step) {
            matches.Match(now);
            if (!other->Match.IsNull()) other = std::make_unique<Searching>(matches, 3);
        }
    };
    // They leave at once, so that they soon count as people who never come.
    for (int i = 0; i < 5; ++i) {
        pass(10);
        Searching first(matches, 1);
        pass(Apart);
        Searching second(matches, 2);
        pass(RelayMatches::LongestGathering + Step);
        ASSERT_TRUE(first.Match.At("Game.MatchFound").AsBool()) << i;
        EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom()) << i;
        for (Searching* each : {&first, &second}) matches.Leave(*each);
    }
    matches.Leave(*other);
}

TEST(RelayMatches, FriendsMeetAfterOneHasLeftSomeRacesEarly) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    for (const int now : {0, 20, 40}) {
        const Searching first(matches, 1), stranger(matches, 10 + now);
        for (const double later : {0.0, RelayMatches::LongestHope}) matches.Match(now + later);
        ASSERT_FALSE(first.Match.IsNull());
    }
    const Searching first(matches, 1), second(matches, 2);
    for (const double later : {0.0, RelayMatches::LongestAlone - 1}) matches.Match(60 + later);
    EXPECT_TRUE(second.Match.IsNull()) << "others may still come";
    matches.Match(60 + RelayMatches::LongestAlone);
    ASSERT_FALSE(second.Match.IsNull());
    EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
}

// One of them was sent off without the other, and has left that race.
TEST(RelayMatches, FriendsWhoHaveMissedEachOtherMeetAtOnce) {
    static constexpr struct {
        int Missed, Others;
    } Cases[] = {{1, 0}, {1, 1}, {2, 1}};
    for (const auto& [missed, others] : Cases) {
        RelayRooms rooms;
        RelayMatches matches(Relays());
        matches.Races = &rooms;
        Crowd strangers;
        double now = 0;
        for (int i = 0; i < missed; ++i, now += RelayMatches::LongestHope + 1) {
            const Searching alone(matches, 1);
            strangers.push_back(std::make_unique<Searching>(matches, 3));
            for (const double later : {0.0, RelayMatches::LongestGathering, RelayMatches::LongestHope})
                matches.Match(now + later);
            ASSERT_TRUE(strangers.back()->Enter(rooms, strangers.back()->Match.At("Game.Room").AsString()));
        }
        const Crowd crowd = CrowdAt(matches, others, "3");
        const Searching first(matches, 1), second(matches, 2);
        for (const double later : {0.0, RelayMatches::LongestGathering}) matches.Match(now + later);
        ASSERT_FALSE(first.Match.IsNull()) << missed << others;
        EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom()) << missed << others;
        for (const auto& stranger : strangers) rooms.Leave(*stranger);
    }
}

TEST(RelayMatches, FriendsMeetAlthoughOthersRaceAllTheTime) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    Crowd crowd = CrowdAt(matches, 2, "crowded");
    matches.Match(0);
    matches.Match(RelayMatches::LongestGathering);
    for (const auto& each : crowd) ASSERT_TRUE(each->Enter(rooms, each->Match.At("Game.Room").AsString()));
    const Crowd next = CrowdAt(matches, 1, "crowded");
    Searching first(matches, 1);
    matches.Match(10);
    matches.Match(10 + RelayMatches::LongestHope - 1);
    ASSERT_TRUE(first.Match.IsNull());
    Searching second(matches, 2);
    for (const double later : {0.0, RelayMatches::LongestGathering})
        matches.Match(10 + RelayMatches::LongestHope + later);
    ASSERT_FALSE(first.Match.IsNull());
    EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
    const Crowd another = CrowdAt(matches, 1, "crowded");
    Searching alone(matches, 3);
    for (const double later : {30.0, 30 + RelayMatches::LongestHope + 1}) matches.Match(later);
    EXPECT_FALSE(alone.Match.IsNull()) << "better than nobody";
    for (const auto& each : crowd) rooms.Leave(*each);
}

TEST(RelayMatches, ACrowdThatRacesAllTheTimeTakesNobodyAlong) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    const Crowd crowd = CrowdAt(matches, 18, "crowded");
    matches.Match(0);
    for (const auto& each : crowd) ASSERT_TRUE(each->Enter(rooms, each->Match.At("Game.Room").AsString()));
    Searching alone(matches, 1), again(matches, 2, "[]", "crowded");
    for (const double now : {10.0, 10 + RelayMatches::LongestGathering}) matches.Match(now);
    EXPECT_TRUE(alone.Match.IsNull()) << "his friends may still come";
    matches.Match(vexa::Limits::ShortestRace);
    EXPECT_FALSE(alone.Match.IsNull());
    for (const auto& each : crowd) rooms.Leave(*each);
}

TEST(RelayMatches, NobodyTakesAnothersPlace) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    Crowd players;
    for (int i = 1; i <= 6; ++i) players.push_back(std::make_unique<Searching>(matches, i));
    matches.Match(0);
    const std::string ticket = players[0]->Match.At("Game.Room").AsString(), room = players[0]->MatchedRoom();
    ASSERT_TRUE(players[0]->Enter(rooms, ticket));
    // More links of the same player.
    Searching again(matches, 1), without(matches, 1), guessing(matches, 1);
    EXPECT_FALSE(again.Enter(rooms, ticket));
    EXPECT_FALSE(without.Enter(rooms, room));
    EXPECT_FALSE(guessing.Enter(rooms, room + "/0123456789abcdef"));
    for (std::size_t i = 1; i < players.size(); ++i)
        EXPECT_TRUE(players[i]->Enter(rooms, players[i]->Match.At("Game.Room").AsString())) << i;
}

TEST(RelayMatches, SearchingWithoutEndFillsOnesOwnLine) {
    RelayMatches matches(Relays());
    const HomeLine& line = matches.Homes->All["elsewhere"].Line;
    const double begun = RelayRole::Clock();
    const Searching first(matches, 1, "[]", "elsewhere"), second(matches, 2, "[]", "elsewhere");
    matches.Match(begun);
    EXPECT_TRUE(line.IsFree(begun));
    matches.Match(begun + RelayMatches::LongestGathering);
    EXPECT_FALSE(second.Match.IsNull());
    EXPECT_FALSE(line.IsFree(begun));
}
