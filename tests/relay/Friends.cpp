#include "player/record/PlayerData.h"
#include "tests/relay/TwoPlayers.h"

using namespace vexa;
using namespace vexa::relay;

// A room that its members have named, with places for two.
struct Friends : TwoPlayers {
    Friends() : TwoPlayers(/*isDevelopers=*/true) {}  // a developer's relay lets a race end before it is driven

    void Enter(NetClient& client) {
        client.Connect({"127.0.0.1", Relay.Port(), "friends/zebra",
                        Json::Object({{"is_ranked", false}, {"MaxPlayers", 2}, {"trackId", "forest_1"}})});
        ASSERT_TRUE(Until([&] { return client.Room->HasJoinedRoom; }));
    }
    bool IsRacing() const {
        const Room& room = *Second->Room;
        return room.RoomData["allplayersReadyToPlay"].AsBool() && !room.IsFinished() &&
               room.RoomData["spawnOrder"].Size() == 2;
    }
    void BothSay(const char* key, const Json& value) {
        for (NetClient* client : {First.get(), Second.get()}) client->UpdateClientData(key, value);
    }
};

TEST_F(Friends, RaceAgainAndAgainWhenAllAreReady) {
    Enter(*First);
    First->UpdateClientData("customReady", true);  // a player who is alone has to wait
    Enter(*Second);
    EXPECT_FALSE(IsRacing());
    for (int race = 0; race < 2; ++race) {
        BothSay("customReady", true);
        ASSERT_TRUE(Until([&] { return IsRacing(); }));
        BothSay("customReady", false);
        BothSay("TotalTime", 1e-5);  // seconds: the race is over at once
        ASSERT_TRUE(Until([&] { return Second->Room->IsFinished(); }));
        // A member who still has the time of his last race can't be ready for the next one. So the times are removed,
        // and the next BothSay tells the relay.
        for (NetClient* client : {First.get(), Second.get()}) client->Me->ClientData.Remove("TotalTime");
    }
}

TEST_F(Friends, ComeInWhileOthersRaceUntilTheRoomIsFull) {
    Enter(*First);
    Enter(*Second);
    NetClient third;
    std::string told;
    const int listener = NetClient::OnDataReceived.Add([&](NetClient& client, Protocol, Message& message) {
        if (&client == &third && message.IsCommand()) told = message.Json()["Reason"].AsString();
    });
    PlayerData::Self = std::make_shared<PlayerData>();
    // Not a member's id: a member who comes back gets his old place, even in a full room.
    PlayerData::Self->Profile.Id = "third";
    third.Connect({"127.0.0.1", Relay.Port(), "friends/zebra", {}});
    EXPECT_TRUE(Until([&] { return told == "The room is full."; }));
    BothSay("customReady", true);
    ASSERT_TRUE(Until([&] { return IsRacing(); }));
    First->Disconnect(DisconnectReason::GRACEFUL);
    third.Reconnect();
    ASSERT_TRUE(Until([&] { return third.Room->HasJoinedRoom; }));
    EXPECT_TRUE(IsRacing());
    EXPECT_FALSE(third.Room->HasPlace(*third.Me)) << "a player who comes after the start isn't on the grid";
    NetClient::OnDataReceived.Remove(listener);
    PlayerData::Self.reset();
}
