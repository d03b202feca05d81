#include <gtest/gtest.h>

#include <algorithm>

#include "backend/GameConfig.h"
#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "multiplayer/MultiplayerController.h"
#include "protocol/relay/RoomWords.h"
#include "race/rules/RaceRules.h"
#include "race/rules/SetUpRace.h"
#include "reports/GuestRace.h"
#include "reports/KeyDriver.h"
#include "server/relay/RelayRace.h"

using namespace vexa;

static constexpr const char* Car = "v_str#3";

// The times of five bots in a race with a new player who drives well: seconds, the best first.
static std::vector<float> DriveBots(const std::string& track) {
    relay::Room room("race");
    for (std::uint32_t id = 1; id <= 6; ++id) {
        const auto member = std::make_shared<relay::Player>(id);
        member->IsMe = id == 1;
        member->IsBot = id > 1;
        member->ClientData =
            ParseJson(R"({"User":{"UserData":{"CarBuild":{"Car":{"Id":")" + std::string(Car) + R"("}}}}})").Value;
        room.Clients.push_back(member);
    }
    room.RoomData = ParseJson(R"({"spawnOrder":[4,1,6,2,3,5]})").Value;
    const auto race = Object::Create("Queue").Add<MultiplayerController>().BuildMultiplayerRaceObject(
        room, track, /*averageMatchMakingRating=*/0);
    race->Player.SelectedCar = &MasterCatalog::GetCarAssetData(Car);
    SetUpRace(*race);
    Object& scene = Object::Create("Race");
    auto& timer = scene.Add<RaceTimer>();
    timer.SetEnabled(false);  // StartRace starts it
    auto& rules = scene.Add<RaceRules>();
    rules.EndsWithPlayer = false;
    rules.Prepare(race, timer, scene.Add<AIRacePositionTracker>());
    constexpr int Countdown = 120;  // frames, in which the cars settle
    for (int i = 0; i < Countdown; ++i) World::Instance().Frame(GuestRace::Frame);
    rules.StartRace();
    scene.Add<KeyDriver>().Hands = *Hands::Find("expert");
    std::vector<float> times;
    const double from = Time::Now();
    while (times.size() < race->BaseData.OpponentCars.size() && Time::Now() - from < GuestRace::LongestRace) {
        World::Instance().Frame(GuestRace::Frame);
        rules.UpdatePositions();
        times.clear();
        for (const Ref<OpponentCar>& car : race->BaseData.OpponentCars) {
            const auto laps = race->Results.LapTimesOf(*car);
            const bool hasFinishedRace = laps->LapsFinished();
            if (hasFinishedRace) times.push_back(laps->TotalTime());
        }
    }
    World::Instance().Clear();
    std::ranges::sort(times);
    return times;
}

struct Member : server::RelayGuest {
    void Send(std::string_view) override {}
};

// The relay lengthens a bot's time that seems too short to it. So when bots learn to drive better, the relay's figures
// must follow.
TEST(RoomBots, DriveNoFasterThanTheRelayBelieves) {
    Application::SetHeadless(true);
    Time::DriveByHand(1'700'000'000);
    Random::Shared() = Random(1);
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    for (const char* track : {"desert_1", "desert_2"}) {
        Member member;
        server::RelayRoom room;
        room.Members = {&member};
        room.Data = Json::Object(
            {{RoomWords::IsRanked, true}, {RoomWords::TrackId, track}, {RoomWords::AllPlayersReady, true}});
        room.Course.BotsTime = server::RelayRace::BotsTime(room);
        const std::vector<float> times = DriveBots(track);
        ASSERT_EQ(times.size(), 5u) << track;
        constexpr const char* BotsAddress = "";  // the relay takes every car without an address for a bot's
        std::uint32_t id = 0;
        for (const float time : times) {
            const auto told = static_cast<double>(time);
            EXPECT_EQ(server::RelayRace::TakeTime(room, ++id, told, /*earliest=*/0, BotsAddress), told)
                << track << ", place " << id;
        }
        // A sixth bot claims an impossible time. The relay lengthens it so much that the first bot still wins.
        constexpr double Impossible = 1;  // second
        EXPECT_GT(server::RelayRace::TakeTime(room, ++id, Impossible, 0, BotsAddress),
                  static_cast<double>(times.front()));
    }
}
