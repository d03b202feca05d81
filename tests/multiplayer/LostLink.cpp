#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/base/Application.h"
#include "multiplayer/OnlineRace.h"
#include "protocol/Limits.h"
#include "relay/session/GameHelper.h"
#include "server/relay/RelayServer.h"

using namespace vexa;
using relay::GameHelper;

template <class Condition>
static bool Until(Condition condition) {
    for (int frame = 0; frame < 6000 && !condition(); ++frame) {
        World::Instance().Frame(1 / 60.0f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
}

// Whether he has said that he is ready or not: who loses his link before the start races all the same.
TEST(LostLink, TheRaceBeginsOnTheClockThatItHad) {
    Application::SetHeadless(true);
    for (const bool isReadyBefore : {false, true}) {
        auto relay = std::make_unique<server::RelayServer>("127.0.0.1", 0);
        GameHelper& session = GameHelper::Session();
        session.Connect({"127.0.0.1", relay->Port(), "race", Json::Object({{"is_ranked", false}})});
        ASSERT_TRUE(Until([&] { return session.IsRoomReady() && session.GetRoom()->HasJoinedRoom; }));
        session.UpdateClientData("isReady", true);
        ASSERT_TRUE(Until([&] { return session.GetRoom()->RoomData.Has("startTime"); }));
        auto& race = Object::Create("Race").Add<OnlineRace>();
        ASSERT_TRUE(Until([&] { return race.Now() > 0; }));
        const double before = race.Now();
        if (isReadyBefore) race.SayReady();

        const auto room = session.GetRoom();
        relay.reset();
        while (session.netClient->IsConnected()) std::this_thread::yield();
        EXPECT_EQ(session.GetRoom(), room);  // the game hasn't been told yet
        ASSERT_TRUE(Until([&] { return room->isOfflineRoom; }));
        EXPECT_EQ(session.GetRoom(), room);
        if (!isReadyBefore) race.SayReady();
        EXPECT_TRUE(Until([&] { return race.MayCountDown(); }));
        EXPECT_NEAR(race.RaceTime(), -Limits::LightsSeconds, 0.1);
        EXPECT_NEAR(race.Now(), before, 30);
        World::Instance().Clear();
    }
}
