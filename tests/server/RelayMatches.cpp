#include "server/relay/RelayMatches.h"

#include <gtest/gtest.h>

#include <memory>

#include "protocol/Limits.h"
#include "protocol/relay/Message.h"
#include "server/relay/RelayTicket.h"

using namespace server;
using engine::Json;
using vexa::Message;

// A player who searches for a race. He has no connection: `Match` is what the relay has told him.
struct Searching : RelayGuest {
    Json Match;

    // Without an `address`, each user has one of his own.
    Searching(RelayMatches& matches, int user, const std::string& pings = "[]", const std::string& address = "")
        : _matches(matches) {
        Address = address.empty() ? std::to_string(user) : address;
        matches.GiveId(*this);
        // ClientData is a change, in which each new value stands in brackets.
        const std::string join =
            R"({"Room":"x","ClientData":{"User":[{"Id":)" + std::to_string(user) + R"(}],"Pings":[)" + pings + "]}}";
        const std::string text = Message::Compress(join);
        matches.Receive(*this, {text, Message::CommandPacket});
    }
    // The name of his match's room, with his own key behind it.
    std::string Ticket() const { return Match.At("Game.Room").AsString(); }
    std::string MatchedRoom() const { return RelayTicket::Read(Ticket()).Room; }
    // Enters a room with this ticket, like his game. False when the relay doesn't let him in.
    bool Enter(RelayRooms& rooms, const std::string& ticket) {
        rooms.GiveId(*this);
        const std::string join =
            Json::Object({{"Room", ticket}, {"ClientData", Json::Object({{"a", Json::Array({1})}})}}).Text();
        rooms.Receive(*this, {Message::Compress(join), Message::CommandPacket});
        return Room;
    }
    void Send(std::string_view framed) override {
        _matches.BytesSent += framed.size();  // as a connection does: the relay charges them to the player's address
        const std::string_view text = framed.substr(0, framed.size() - 1);  // the last byte is the packet's type
        Match = engine::ParseJson(*Message::Decompress(text)).Value;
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
    matches.Match(/*now=*/100);
    matches.Match(1000);
    EXPECT_TRUE(first.Match.IsNull()) << "nobody else is there";
    Searching second(matches, 9, R"([{"Id":1,"Ping":200},{"Id":2,"Ping":50}])");
    matches.Match(1000);
    EXPECT_TRUE(first.Match.IsNull()) << "more players may still come";
    matches.Match(1000 + RelayMatches::LongestGathering);
    EXPECT_TRUE(first.Match.At("Game.MatchFound").AsBool());
    EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
    EXPECT_EQ(first.Match.At("Game.Server.Host").AsString(), "near");
    EXPECT_EQ(first.Match["Clients"].Text(), "[7,9]");
    EXPECT_TRUE(first.MatchedRoom().starts_with("2/")) << "a room for two";
    EXPECT_EQ(matches.Waiting(), 0u);
}

TEST(RelayMatches, APlayerThatLeavesIsNotSentToARace) {
    RelayMatches matches(Relays());
    Searching first(matches, 1), second(matches, 2), third(matches, 3);
    matches.Match(0);
    matches.Leave(first);
    matches.Match(RelayMatches::LongestGathering);
    EXPECT_TRUE(first.Match.IsNull());
    EXPECT_EQ(second.Match["Clients"].Text(), "[2,3]");
}

TEST(RelayMatches, AFullGridStartsAtOnce) {
    RelayMatches matches(Relays());
    std::vector<std::unique_ptr<Searching>> players;
    for (int i = 1; i <= 8; ++i) players.push_back(std::make_unique<Searching>(matches, i));
    matches.Match(0);
    EXPECT_EQ(players[5]->Match["Clients"].Size(), RelayMatches::Cars);
    EXPECT_TRUE(players[6]->Match.IsNull()) << "a grid has only six places";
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

// Players who all search from the same address. Their user ids don't matter, so all have the same.
static Crowd CrowdAt(RelayMatches& matches, int count, const std::string& address) {
    Crowd crowd;
    for (int i = 0; i < count; ++i) crowd.push_back(std::make_unique<Searching>(matches, 99, "[]", address));
    return crowd;
}

// A full grid starts at once when its players all have addresses of their own, or all share one. Otherwise it waits for
// players from more addresses, as here.
TEST(RelayMatches, ACrowdOfOneAddressDoesntKeepTwoOthersApart) {
    RelayMatches matches(Relays());
    for (double now = 0; now < 50; now += 10) {  // the crowd comes back again and again
        const Crowd crowd = CrowdAt(matches, 12, "crowded");
        Searching first(matches, 1);
        matches.Match(now);
        Searching second(matches, 2);
        matches.Match(now + 0.3);
        EXPECT_TRUE(first.Match.IsNull()) << "players from more addresses may still come";
        matches.Match(now + RelayMatches::LongestGathering);
        ASSERT_TRUE(second.Match.At("Game.MatchFound").AsBool());
        EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
        EXPECT_EQ(first.Match["Clients"].Size(), RelayMatches::Cars) << "the crowd fills the other places";
        for (const auto& each : crowd) matches.Leave(*each);
    }
}

// Usually the wait for more players begins when somebody from a second address comes. Here `restless` does so again and
// again.
TEST(RelayMatches, APlayerWhoComesAndGoesDoesntDelayTheMatchOfOthers) {
    RelayMatches matches(Relays());
    Searching first(matches, 1), atTheSameAddress(matches, 2, "[]", first.Address);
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

// When one of two players from a family enters the room of his match, the family is still matched with others. When
// nobody from an address enters, its players "race apart" for a while: only with others who race apart.
TEST(RelayMatches, PlayersOfAnAddressFromWhichNobodyEntersRaceApart) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    // True when a player from elsewhere is matched with one from this address.
    const auto isMatched = [&](const std::string& address, double now) {
        Searching one(matches, 1), other(matches, 2, "[]", address);
        matches.Match(now);
        matches.Match(now + RelayMatches::LongestGathering);
        matches.Leave(one);
        matches.Leave(other);
        return !one.Match.IsNull();
    };
    Searching somebody(matches, 1), enters(matches, 2, "[]", "family"), staysAway(matches, 3, "[]", "family");
    const Crowd crowd = CrowdAt(matches, 3, "nobody enters");
    matches.Match(0);
    matches.Match(RelayMatches::LongestGathering);
    for (Searching* each : {&somebody, &enters}) ASSERT_TRUE(each->Enter(rooms, each->Ticket()));
    EXPECT_TRUE(isMatched("family", 10));
    EXPECT_FALSE(isMatched("nobody enters", 20));
    EXPECT_TRUE(isMatched("nobody enters", 20 + RelayMatches::Remembered)) << "the relay has forgotten the old match";
    for (Searching* each : {&somebody, &enters}) rooms.Leave(*each);
}

// Friends begin their search some seconds apart, and the relay doesn't know who is whose friend. A newcomer is a player
// from whose address nobody was matched just now. For up to LongestHope seconds, the relay keeps him waiting for
// another newcomer, instead of sending him to a race with players who all come from one other address.
TEST(RelayMatches, FriendsMeetAlthoughAStrangerSearchesAllTheTime) {
    constexpr double BetweenFriends = 3;  // seconds from the first friend's search to the second one's
    constexpr double Step = 0.2;          // seconds from one call of Match to the next
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    double now = 0;
    auto stranger = std::make_unique<Searching>(matches, 3);
    // Lets the time pass. Whenever the stranger is matched, he searches again.
    const auto pass = [&](double seconds) {
        for (const double end = now + seconds; now < end; now += Step) {
            matches.Match(now);
            if (!stranger->Match.IsNull()) stranger = std::make_unique<Searching>(matches, 3);
        }
    };
    // Nobody here enters the room of his match. So after three rounds, the friends and the stranger all race apart:
    // only with each other.
    for (int i = 0; i < 5; ++i) {
        pass(10);
        Searching first(matches, 1);
        pass(BetweenFriends);
        Searching second(matches, 2);
        pass(RelayMatches::LongestGathering + Step);
        ASSERT_TRUE(first.Match.At("Game.MatchFound").AsBool()) << i;
        EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom()) << i;
        for (Searching* each : {&first, &second}) matches.Leave(*each);
    }
    matches.Leave(*stranger);
}

TEST(RelayMatches, FriendsMeetAlthoughOneHasMissedHisLastRaces) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    // The first friend is matched three times, but never enters the room.
    for (const int now : {0, 20, 40}) {
        const Searching first(matches, 1), stranger(matches, 10 + now);
        for (const double later : {0.0, RelayMatches::LongestHope}) matches.Match(now + later);
        ASSERT_FALSE(first.Match.IsNull());
    }
    const Searching first(matches, 1), second(matches, 2);
    for (const double later : {0.0, RelayMatches::LongestAlone - 1}) matches.Match(60 + later);
    EXPECT_TRUE(second.Match.IsNull()) << "the first friend races apart, so the second one waits for others";
    matches.Match(60 + RelayMatches::LongestAlone);
    ASSERT_FALSE(second.Match.IsNull()) << "after so long, he races with anybody";
    EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
}

// The first friend was matched with a stranger before the second one searched. The first friend didn't enter that race,
// and now both search.
TEST(RelayMatches, FriendsWhoHaveMissedEachOtherMeetAtOnce) {
    static constexpr struct {
        int Missed;  // how often the first friend was matched without the second one
        int Others;  // players from the strangers' address who search at the same time as both friends
    } Cases[] = {{1, 0}, {1, 1}, {2, 1}};
    for (const auto& [missed, others] : Cases) {
        RelayRooms rooms;
        RelayMatches matches(Relays());
        matches.Races = &rooms;
        Crowd strangers;
        double now = 0;
        for (int i = 0; i < missed; ++i, now += RelayMatches::LongestHope + 1) {
            const Searching first(matches, 1);
            strangers.push_back(std::make_unique<Searching>(matches, 3));
            for (const double later : {0.0, RelayMatches::LongestGathering, RelayMatches::LongestHope})
                matches.Match(now + later);
            ASSERT_TRUE(strangers.back()->Enter(rooms, strangers.back()->Ticket()));
        }
        const Crowd crowd = CrowdAt(matches, others, strangers.front()->Address);
        const Searching first(matches, 1), second(matches, 2);
        for (const double later : {0.0, RelayMatches::LongestGathering}) matches.Match(now + later);
        ASSERT_FALSE(first.Match.IsNull()) << missed << " " << others;
        EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom()) << missed << " " << others;
        for (const auto& stranger : strangers) rooms.Leave(*stranger);
    }
}

TEST(RelayMatches, ANewcomerWaitsForHisFriendBeforeHeRacesWithACrowd) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    // Two players of a crowded address race, and a third one searches all the time.
    Crowd crowd = CrowdAt(matches, 2, "crowded");
    matches.Match(0);
    matches.Match(RelayMatches::LongestGathering);
    for (const auto& each : crowd) ASSERT_TRUE(each->Enter(rooms, each->Ticket()));
    const Crowd third = CrowdAt(matches, 1, "crowded");
    Searching first(matches, 1);
    matches.Match(10);
    matches.Match(10 + RelayMatches::LongestHope - 1);
    ASSERT_TRUE(first.Match.IsNull());
    Searching second(matches, 2);
    for (const double later : {0.0, RelayMatches::LongestGathering})
        matches.Match(10 + RelayMatches::LongestHope + later);
    ASSERT_FALSE(first.Match.IsNull());
    EXPECT_EQ(first.MatchedRoom(), second.MatchedRoom());
    // A newcomer whose friend doesn't come races with the crowd in the end.
    const Crowd another = CrowdAt(matches, 1, "crowded");
    Searching alone(matches, 3);
    for (const double later : {30.0, 30 + RelayMatches::LongestHope + 1}) matches.Match(later);
    EXPECT_FALSE(alone.Match.IsNull());
    for (const auto& each : crowd) rooms.Leave(*each);
}

TEST(RelayMatches, ACrowdThatRacesAlreadyDoesntTakeANewcomerFromHisFriends) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    matches.Races = &rooms;
    // 18 players are more than MostRacing: while they race, others from their address race apart.
    const Crowd crowd = CrowdAt(matches, 18, "crowded");
    matches.Match(0);
    for (const auto& each : crowd) ASSERT_TRUE(each->Enter(rooms, each->Ticket()));
    Searching alone(matches, 1), oneMoreOfCrowd(matches, 2, "[]", "crowded");
    // After LongestHope, `alone` no longer waits for a friend. Then only the crowd's races keep him from a match.
    constexpr double RacesEnd = vexa::Limits::ShortestRace;
    for (const double now : {RacesEnd - 1 - RelayMatches::LongestHope, RacesEnd - 1}) matches.Match(now);
    EXPECT_TRUE(alone.Match.IsNull()) << "the crowd races by itself";
    matches.Match(RacesEnd);
    EXPECT_FALSE(alone.Match.IsNull()) << "the crowd may have finished its races";
    for (const auto& each : crowd) rooms.Leave(*each);
}

TEST(RelayMatches, EachKeyOpensTheRoomOnlyOnce) {
    RelayRooms rooms;
    RelayMatches matches(Relays());
    Crowd players;
    for (int i = 1; i <= 6; ++i) players.push_back(std::make_unique<Searching>(matches, i));
    matches.Match(0);
    const std::string ticket = players[0]->Ticket(), room = players[0]->MatchedRoom();
    ASSERT_TRUE(players[0]->Enter(rooms, ticket));
    // Three more links of the same player.
    Searching withSameKey(matches, 1), withoutKey(matches, 1), withGuessedKey(matches, 1);
    EXPECT_FALSE(withSameKey.Enter(rooms, ticket));
    EXPECT_FALSE(withoutKey.Enter(rooms, room));
    EXPECT_FALSE(withGuessedKey.Enter(rooms, room + "/0123456789abcdef"));
    for (std::size_t i = 1; i < players.size(); ++i) EXPECT_TRUE(players[i]->Enter(rooms, players[i]->Ticket())) << i;
}

TEST(RelayMatches, TheNewsOfAMatchCountsForTheAddressOfItsPlayers) {
    RelayMatches matches(Relays());
    const HomeLine& line = matches.Homes->All["home"].Line;  // free until something is sent to this address
    const double begun = RelayRole::Clock();                 // `line` counts by this clock
    const Searching first(matches, 1, "[]", "home"), second(matches, 2, "[]", "home");
    matches.Match(begun);
    EXPECT_TRUE(line.IsFree(begun));
    matches.Match(begun + RelayMatches::LongestGathering);
    EXPECT_FALSE(second.Match.IsNull());
    EXPECT_FALSE(line.IsFree(begun));
}
