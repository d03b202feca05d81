/*
 * Checks the session of a game that has no link to a relay: its room of one, the name data that a
 * new room receives, how a player's changes are read and told, and the bytes in which items report
 * their state. GameHelper::Session() and PlayerData::Self are shared by the whole process, and the
 * fixture clears only the world. So a test that changes the profile or adds a listener has to undo
 * this itself.
 */
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "player/record/PlayerData.h"
#include "relay/room/LevelHelper.h"
#include "relay/session/GameHelper.h"

using namespace vexa;
using namespace vexa::relay;

struct Session : testing::Test {
    Session() { Application::SetHeadless(true); }
    ~Session() override { World::Instance().Clear(); }
};

TEST_F(Session, IsARoomOfOneWhileNobodyElseIsThere) {
    GameHelper& session = GameHelper::Session();
    const auto room = session.GetRoom();
    ASSERT_EQ(room->Clients.size(), 1u);
    EXPECT_EQ(room->Clients[0], session.GetLocalPlayer());
    EXPECT_TRUE(room->Clients[0]->IsMaster());
    EXPECT_EQ(room->RoomData["spawnOrder"].Text(), "[1]");
    session.UpdateClientData("TotalTime", 61.5);
    EXPECT_TRUE(room->HasAllPlayersFinished());
    LevelHelper::Load("RelayLobby", GameType::SINGLE_PLAYER);
    // Asks the session again, because `room` still points to the room from before the load.
    EXPECT_FALSE(session.GetRoom()->HasAllPlayersFinished()) << "another race, another room";
}

TEST_F(Session, EachRoomLearnsThePlayersPresentName) {
    GameHelper& session = GameHelper::Session();
    PlayerData::Self = std::make_shared<PlayerData>();
    EXPECT_EQ(session.GetLocalPlayer()->Username(), "New Driver");
    PlayerData::Self->Profile = {.Id = "id-of-ada", .Name = "Ada", .Avatar = "fox"};
    PlayerData::Self->TeamInfo.TeamName = "Foxes";
    session.Leave();  // into a new room
    const relay::User me = *session.GetLocalPlayer()->user();
    EXPECT_EQ(me.PublicUsername + ", " + me.UserName + ", " + me.UserData["Avatar"].AsString() + ", " +
                  me.UserData["Team"].AsString(),
              "Ada, id-of-ada, fox, Foxes");
    EXPECT_TRUE(me.IsMe());
    PlayerData::Self.reset();
}

TEST_F(Session, AGameThatTakesOverABotTellsOnlyWhatIsNew) {
    const auto room = std::make_shared<Room>("race");
    const auto me = std::make_shared<Player>(1);
    // Both texts tell only what has changed. There, [x] stands for a value x that is new.
    const auto told = ParseJson(R"({"ID":9,"IsBot":true,"ClientData":{"canStartRaceTime":[12]}})").Value;
    const auto bot = room->ParseClient(told, me, /*isRoomInit=*/false);
    bot->ClientData.Set("LapTimes", Json::Array({31.5}));
    // The time 12 is missing here, since it came from outside and isn't news. The outer brackets
    // of [[31.5]] mark a new value, the inner ones are the list of laps.
    EXPECT_EQ(bot->UpdateDeltaClientData().Text(), R"({"LapTimes":[[31.5]]})");
}

TEST_F(Session, ItemsTellTheOthersWhereTheyAre) {
    Object& car = Object::Create("Car");
    const auto sender = std::make_shared<Player>(7), copy = std::make_shared<Player>(7);
    std::vector<std::string> sent;
    const int listener = PlayerItem::OnSend.Add([&](Message& message) { sent.push_back(message.Data); });
    constexpr std::size_t afterPlayer = 4;  // bytes: the player's number comes first
    sender->RegisterItem({.Item = &car, .GetBytes = [] { return std::string("state"); }});
    // Seconds: places are sent ten times a second, and a negative step counts as none.
    for (const float step : {0.06f, -1.0f, 0.06f}) sender->Update(step);
    PlayerItem::OnSend.Remove(listener);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_TRUE(sent[0].ends_with("stateITEM_")) << "ITEM_ marks the end of a car's state";

    std::string received;
    copy->OnReceiveData(sent[0], afterPlayer);  // ignored: the copy has no car yet
    copy->RegisterItem(
        {.OnReceiveData = [&](std::string_view data, std::size_t offset) { received = data.substr(offset, 5); }});
    copy->OnReceiveData(sent[0], afterPlayer);
    EXPECT_EQ(received, "state");
    // After the player's four bytes only one is left, fewer than the five of the closing ITEM_.
    EXPECT_THROW(copy->OnReceiveData("short", afterPlayer), std::out_of_range);
}
