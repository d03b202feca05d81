#include <gtest/gtest.h>

#include <cmath>

#include "relay/link/PingData.h"
#include "relay/room/Room.h"

using namespace vexa;
using namespace vexa::relay;

TEST(RelayClock, SmoothsTheLatency) {
    PingData ping(/*latency=*/0.3, /*serverTime=*/100);
    EXPECT_EQ(ping.LatencySeconds(), 0.3);
    ping.Set(0.1, 101);
    EXPECT_NEAR(ping.LatencySeconds(), 0.95 * 0.3 + 0.05 * 0.1, 1e-9);
    EXPECT_EQ(ping.RealLatencySecondsMin(), 0.1);
    EXPECT_EQ(ping.RealLatencySecondsMax(), 0.3);
    EXPECT_EQ(ping.LatencyHistory().size(), 2u);
}

TEST(RelayClock, AdvancesByStepsAndLeapsOnlyWhenFarOff) {
    constexpr float step = 0.25f;  // seconds: so long that the time which this test takes doesn't matter
    PingData ping(/*latency=*/0, /*serverTime=*/10.05);
    ping.AdvanceFixedStep(step);  // leaps to the relay's time, rounded to whole steps
    EXPECT_EQ(ping.RealServerTimeFixedTime(), 10);
    for (int i = 0; i < 4; ++i) ping.AdvanceFixedStep(step);
    EXPECT_EQ(ping.RealServerTimeFixedTime(), 11);
    ping.EndOfFrame(3.1f);        // long enough after the last leap for another one
    ping.AdvanceFixedStep(step);  // but only four steps ahead of the relay: no leap
    EXPECT_EQ(ping.RealServerTimeFixedTime(), 11.25);
    ping.Set(0, 20.05);
    ping.AdvanceFixedStep(step);
    EXPECT_EQ(ping.RealServerTimeFixedTime(), 20);
    ping.Set(0, 30.05);
    ping.AdvanceFixedStep(step);  // far off, but the last leap was just now: no leap
    EXPECT_EQ(ping.RealServerTimeFixedTime(), 20.25);
}

TEST(RelayRoom, PlacesFinishersFirst) {
    const auto room = std::make_shared<relay::Room>("race");
    constexpr double Racing = 0, Silent = -1;  // hasn't finished; hasn't told any time
    for (const double time : {Racing, 61.5, Silent, 58.25}) {
        const auto& member = room->Clients.emplace_back(std::make_shared<Player>(room->Clients.size() + 1));
        if (time != Silent) member->ClientData.Set("TotalTime", time);
    }
    room->DisconnectedClients.push_back(room->Clients[3]);
    room->Clients.pop_back();
    EXPECT_EQ(room->GetPlacement(*room->DisconnectedClients[0]), 0);
    EXPECT_EQ(room->GetPlacement(*room->Clients[1]), 1);
    EXPECT_EQ(room->GetPlacement(*room->Clients[0]), 3) << "until he finishes, a player has the last place";
    EXPECT_FALSE(room->HasAllPlayersFinished());
    // The results aren't in order of place: members who have left come last.
    EXPECT_EQ(room->GetResults()[3]["TotalTime"].AsNumber(), 58.25);
}

// The game and the relay follow the same rule. So the place that was paid at the line holds when the link breaks.
TEST(RelayRoom, PlacesEqualTimesAsTheRelayDoes) {
    const auto room = std::make_shared<relay::Room>("race");
    const std::pair<std::uint32_t, double> members[] = {{9, 121.559}, {4, 130}, {7, 0}, {3, 121.559}, {5, 121.559}};
    for (const auto& [id, time] : members)
        room->Clients.emplace_back(std::make_shared<Player>(id))->ClientData.Set("TotalTime", time);
    const auto ids = [&] {
        std::vector<std::uint32_t> order;
        for (const auto& member : room->Finishers()) order.push_back(member->ID);
        return order;
    };
    EXPECT_EQ(ids(), (std::vector<std::uint32_t>{3, 5, 9, 4}));
    // In "Home", the relay lists the cars whose places are certain, the winner first.
    room->RoomData.Set("Home", Json::Array({9}));
    EXPECT_EQ(ids(), (std::vector<std::uint32_t>{9, 3, 5, 4}))
        << "the relay has already told player 9 that he is first";
}

TEST(RelayRoom, CutsNamesOfPlayersAndTeamsTo18Letters) {
    Player player(1);
    const std::string endless(20'000, 'x');
    player.ClientData = Json::Object(
        {{"User", Json::Object({{"PublicUsername", endless}, {"UserData", Json::Object({{"Team", endless}})}})}});
    EXPECT_EQ(player.Username().size(), 18u);
    EXPECT_EQ(player.Team().size(), 18u);
}

TEST(RelayRoom, ForgetsMembersThatComeAndGoWithoutEnd) {
    const auto room = std::make_shared<relay::Room>("friends");
    const auto me = std::make_shared<Player>(1);
    const Json anyData = Json::Object({{"a", Json::Array({1})}});  // a change: the new value of `a` is 1
    for (std::int64_t id = 2; id < 1000; ++id) {
        room->ParseClient(Json::Object({{"ID", id}, {"ClientData", anyData}}), me, /*isRoomInit=*/false);
        room->ParseClientLeft(Json::Object({{"ClientLeft", id}}));
    }
    EXPECT_TRUE(room->Clients.empty());
    EXPECT_LT(room->DisconnectedClients.size(), 100u);
    EXPECT_TRUE(room->GetPlayer(999, relay::Room::AlsoDisconnected)) << "the last one who left is still known";
}
