#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/base/Application.h"
#include "engine/graphics/MeshRenderer.h"
#include "multiplayer/MultiplayerController.h"
#include "race/drivers/OpponentCar.h"
#include "race/rules/SetUpRace.h"
#include "reports/GuestRace.h"

using namespace vexa;

// The race as the game of the member `me` sees it. Two people, with the numbers 1 and 2, and four bots chose the same
// car and paint.
static std::shared_ptr<RaceObject> RaceOf(std::uint32_t me) {
    const Json told =
        ParseJson(R"({"User":{"UserData":{"CarBuild":{"Car":{"Id":"v_str#3","ColorIds":["col#3"]}}}}})").Value;
    relay::Room room("race");
    for (std::uint32_t id = 1; id <= 6; ++id) {
        const auto member = std::make_shared<relay::Player>(id);
        member->IsMe = id == me;
        member->IsBot = id > 2;
        member->ClientData = told;
        room.Clients.push_back(member);
    }
    // Games hear of the others in an order of their own.
    std::ranges::rotate(room.Clients, room.Clients.begin() + me);
    room.RoomData = ParseJson(R"({"spawnOrder":[4,1,6,2,3,5]})").Value;
    return Object::Create("Queue").Add<MultiplayerController>().BuildMultiplayerRaceObject(
        room, "forest_1", /*averageMatchMakingRating=*/1);
}

static std::map<std::string, std::string> PaintsSeenBy(std::uint32_t me) {
    const auto race = RaceOf(me);
    std::map<std::string, std::string> paints;
    for (const auto& rival : race->BaseData.Opponents) paints[rival->UserId] = rival->Build.Car->GetColorIds().front();
    World::Instance().Clear();
    return paints;
}

TEST(RoomPaints, BotsGiveWayAndAllGamesSeeTheSame) {
    auto first = PaintsSeenBy(1), second = PaintsSeenBy(2);
    EXPECT_EQ(first["2"], "col#3") << "people keep what they chose";
    EXPECT_EQ(second["1"], "col#3");
    first.erase("2");
    second.erase("1");
    EXPECT_EQ(first, second);
    std::set<std::string> different{"col#3"};  // the people's paint, and one for each bot
    for (const auto& [id, paint] : first) different.insert(paint);
    EXPECT_EQ(different.size(), 5u);
}

// The mesh of the number on each rival's car. Cars with the same number share one mesh, which outlives them.
static std::map<std::string, const Mesh*> NumbersSeenBy(std::uint32_t me) {
    GuestRace::SignIn();
    const auto race = RaceOf(me);
    SetUpRace(*race);
    std::map<std::string, const Mesh*> numbers;
    for (const auto& car : race->BaseData.OpponentCars)
        for (const auto* part : car->Owner().GetAllInChildren<MeshRenderer>())
            if (part->Owner().Name == "Number") numbers[car->Data->UserId] = part->GetMesh().get();
    World::Instance().Clear();
    return numbers;
}

TEST(RoomNumbers, AreTheSameInAllGames) {
    Application::SetHeadless(false);  // a headless game draws no numbers
    auto first = NumbersSeenBy(1), second = NumbersSeenBy(2);
    Application::SetHeadless(true);
    first.erase("2");
    second.erase("1");
    EXPECT_EQ(first.size(), 4u);
    EXPECT_EQ(first, second);
}

TEST(RoomBots, AreAsStrongAsThePeopleButNeverTooStrong) {
    relay::Room room("race");
    const auto join = [&](const char* user) {
        room.Clients.push_back(std::make_shared<relay::Player>(1));
        room.Clients.back()->ClientData = ParseJson(R"({"User":)" + std::string(user) + "}").Value;
        return MultiplayerController::RatingOf(room);
    };
    // The mean of all who have joined so far. A tenth of the veterancy rating is added to the skill.
    EXPECT_EQ(join(R"({"SkillRating":900,"VeterancyRating":1000})"), 1000);
    EXPECT_EQ(join(R"({"SkillRating":2000})"), 1500);
    // Devices may claim any rating, but each counts as 50000 at most. So the mean of these three stays below 20000.
    const int claimed = join(R"({"SkillRating":2147483647,"VeterancyRating":2147483647})");
    EXPECT_GT(claimed, 1500);
    EXPECT_LT(claimed, 20000);
}
