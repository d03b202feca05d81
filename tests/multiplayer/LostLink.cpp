#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "multiplayer/CustomRaceHelper.h"
#include "multiplayer/OnlineRace.h"
#include "protocol/Limits.h"
#include "relay/session/GameHelper.h"
#include "server/relay/RelayRace.h"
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

// A player that loses his link before the start races all the same, whether he has said that he is ready or not.
TEST(LostLink, TheRaceBeginsAndKeepsItsClock) {
    Application::SetHeadless(true);
    for (const bool isReadyBefore : {false, true}) {
        auto relay = std::make_unique<server::RelayServer>("127.0.0.1", 0);
        GameHelper& session = GameHelper::Session();
        session.Connect({"127.0.0.1", relay->Port(), "race", Json::Object({{"is_ranked", false}})});
        ASSERT_TRUE(Until([&] { return session.IsRoomReady() && session.GetRoom()->HasJoinedRoom; }));
        // This only makes the relay start the race. For the countdown, the game waits for SayReady.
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
        EXPECT_NEAR(race.Now(), before, 30) << "still the relay's clock, not the game's own";
        World::Instance().Clear();
    }
}

TEST(LostLink, FriendsLookForARelayUntilTheyLeave) {
    struct Starter : Relays {
        int Asked = 0;
        Starter() { Bind(*this); }
        void Serve(const std::string&, int) override { ++Asked; }
    } starter;
    Application::SetHeadless(true);
    auto relay = std::make_unique<server::RelayServer>("127.0.0.1", 0);
    EnvironmentSettings::Active().MatchmakingPort = relay->Port() + 1;  // the game takes the port before it for races
    World::Instance().LoadScene(std::string(Gval::MenuSceneName));
    CustomRaceHelper& meeting = CustomRaceHelper::Meeting();
    meeting.Enter("zebra");
    ASSERT_TRUE(Until([] { return GameHelper::Session().netClient->Room->HasJoinedRoom; }));
    relay.reset();
    ASSERT_TRUE(Until([&] { return meeting.IsLost(); }));
    const int before = starter.Asked;
    EXPECT_TRUE(Until([&] { return starter.Asked >= before + 2; }))
        << "the relay may have to be started on this machine";
    ASSERT_TRUE(Until([] { return !GameHelper::Session().netClient->IsConnectedOrConnecting(); }));
    meeting.Leave();  // while it waits for its next try
    EXPECT_FALSE(CustomRaceHelper::IsCustomRace);
    World::Instance().Clear();
}

// A relay that still answers pings, but seems to have forgotten the race. Relays tell the green light only in
// rooms of matched players or friends, and this room is neither. The results never come, because the relay never hears
// that a driver has finished.
struct ForgetfulRelay : testing::Test {
    void SetUp() override {
        Application::SetHeadless(true);
        Session.Connect({"127.0.0.1", Relay.Port(), "race", Json::Object({{"is_ranked", false}})});
        ASSERT_TRUE(Until([&] { return Session.IsRoomReady() && Session.GetRoom()->HasJoinedRoom; }));
        Session.UpdateClientData("isReady", true);
        ASSERT_TRUE(Until([&] { return Session.GetRoom()->RoomData.Has("startTime"); }));
        Race = &Object::Create("Race").Add<OnlineRace>();
        ASSERT_TRUE(Until([&] { return Race->Now() > 0; }));
    }
    void TearDown() override { World::Instance().Clear(); }

    const server::RelayServer Relay{"127.0.0.1", 0};
    GameHelper& Session = GameHelper::Session();
    Ref<OnlineRace> Race;
};

TEST_F(ForgetfulRelay, TheRaceBeginsAlthoughItNeverTellsTheGreenLight) {
    Session.GetRoom()->RoomData.Set("greenLight", 0);  // the relay has said that it will set the moment
    Race->SayReady();
    const double before = Time::Now();
    EXPECT_TRUE(Until([&] { return Race->MayCountDown(); }));
    EXPECT_GT(Time::Now() - before, server::RelayRace::LongestWait) << "others may still load";
}

TEST_F(ForgetfulRelay, TheDriversSetTheGreenLightWhenTheRelayDoesnt) {
    EXPECT_FALSE(Race->MayCountDown());
    Race->SayReady();
    const double before = Race->Now();
    EXPECT_TRUE(Until([&] { return Race->MayCountDown(); }));
    EXPECT_NEAR(Race->Now() - before, 0.5, 0.1) << "long enough for all drivers to hear it";
    EXPECT_NEAR(Race->RaceTime(), -Limits::LightsSeconds, 0.1);
}

TEST_F(ForgetfulRelay, TheRaceEndsAlthoughItNeverTellsTheResults) {
    Object& states = Object::Create("States");
    states.SetActive(false);
    Race->State = &states.Add<StateRaceAI>();
    Race->State->Rules = &states.Add<RaceRules>();
    Race->Countdown = &states.Add<StateCountdown>();
    const auto race = std::make_shared<RaceObject>(RaceInfo());
    race->Results.LapTimes = std::make_shared<std::vector<std::shared_ptr<PlayerLapTimes>>>();
    auto& car = Object::Create("Driver").Add<PlayerCar>();
    race->Player.PlayerCar = &car;
    race->Results.LapTimes->push_back(std::make_shared<PlayerLapTimes>(&car, 1));
    Race->Begin(race);
    bool isAlone = false;
    GameHelper::OnLeftAlone.Add(&car, [&] {
        isAlone = true;
        Race->Leave();  // this test doesn't look at what follows
    });
    // The player has finished after one second. The lights never turned green here, so the race's clock counts from
    // 1970: the others' time to finish is up.
    Session.GetLocalPlayer()->ClientData.Set("TotalTime", 1.0);
    const double before = Time::Now();
    EXPECT_TRUE(Until([&] { return isAlone; }));
    EXPECT_GT(Time::Now() - before, server::NewsAge::Longest) << "a relay that works may tell the results this late";
}
