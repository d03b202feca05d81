#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/LogFile.h"
#include "player/record/PlayerData.h"
#include "protocol/relay/MessagePack.h"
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
    session.Reset();
    EXPECT_FALSE(session.GetRoom()->HasAllPlayersFinished());
}

TEST_F(Session, EachRoomLearnsWhoThePlayerIsByNow) {
    GameHelper& session = GameHelper::Session();
    PlayerData::Self = std::make_shared<PlayerData>();
    EXPECT_EQ(session.GetLocalPlayer()->Username(), "New Driver");
    PlayerData::Self->Profile = {.Id = "another garage", .Name = "Ada", .Avatar = "fox"};
    session.Leave();
    const relay::User me = *session.GetLocalPlayer()->user();
    EXPECT_EQ(me.PublicUsername + ", " + me.UserName + ", " + me.UserData["Avatar"].AsString(),
              "Ada, another garage, fox");
    EXPECT_TRUE(me.IsMe());
    PlayerData::Self.reset();
}

TEST_F(Session, WhoTakesABotOverTellsOnlyWhatIsNew) {
    const auto room = std::make_shared<Room>("race");
    const auto me = std::make_shared<Player>(1);
    const auto told = ParseJson(R"({"ID":9,"IsBot":true,"ClientData":{"canStartRaceTime":[12]}})").Value;
    const auto bot = room->ParseClient(told, me, false);
    bot->ClientData.Set("LapTimes", Json::Array({31.5}));
    EXPECT_EQ(bot->UpdateDeltaClientData().Text(), R"({"LapTimes":[[31.5]]})");
}

TEST_F(Session, CallsReachWhoListensInTheSameScene) {
    RPCHelper calls;
    Json heard;
    const int failing = calls.Hook([](const Json&) { throw std::runtime_error("expected by this test"); }, "honk");
    calls.Hook([&](const Json& parameters) { heard = parameters; }, "honk");
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("honk", {0.5, "foobar", 32})));
    EXPECT_EQ(heard.Text(), R"([0.5,"foobar",32])");
    calls.UnHook(failing, "honk");
    EXPECT_TRUE(calls.Parse(RPCHelper::CreateRPC("unknown", {})));

    EXPECT_FALSE(calls.Parse({std::string("{}"), Message::CommandPacket}));
    const Json elsewhere = Json::Object({{"func", "honk"}, {"parameters", Json::Array()}, {"scene", "Elsewhere"}});
    EXPECT_FALSE(calls.Parse({"RPC_" + MessagePack::Write(elsewhere), Message::RelayPacket}));
    EXPECT_TRUE(calls.Parse({std::string("RPC_\xC1"), Message::RelayPacket}));  // unreadable: nobody else's either
}

TEST_F(Session, WhatOthersSayGivesNoOrdersToTheTerminal) {
    std::FILE* const file = std::tmpfile();
    std::FILE* const before = SetLogFile(file);
    const Json call = Json::Object({{"func", "honk"}, {"scene", "Else\x1b[2Jwhere"}});
    EXPECT_FALSE(RPCHelper().Parse({"RPC_" + MessagePack::Write(call), Message::RelayPacket}));
    SetLogFile(before);
    std::rewind(file);
    std::string told(1000, ' ');
    told.resize(std::fread(told.data(), 1, told.size(), file));
    std::fclose(file);
    EXPECT_NE(told.find("where"), told.npos);
    EXPECT_EQ(told.find('\x1b'), told.npos);
}

TEST_F(Session, ItemsTellTheOthersWhereTheyAre) {
    Object& car = Object::Create("Car");
    const auto sender = std::make_shared<Player>(7), copy = std::make_shared<Player>(7);
    std::vector<std::string> sent;
    const int listener = PlayerItem::OnSend.Add([&](Message& message) { sent.push_back(message.Data); });
    sender->RegisterItem({.Item = &car, .GetBytes = [] { return std::string("state"); }});
    for (const float step : {0.06f, -1.0f, 0.06f}) sender->Update(step);
    PlayerItem::OnSend.Remove(listener);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_TRUE(sent[0].ends_with("stateITEM_"));

    std::string received;
    copy->OnReceiveData(sent[0], 4);  // has no car yet
    copy->RegisterItem(
        {.OnReceiveData = [&](std::string_view data, std::size_t offset) { received = data.substr(offset, 5); }});
    copy->OnReceiveData(sent[0], 4);
    EXPECT_EQ(received, "state");
    EXPECT_THROW(copy->OnReceiveData("short", 4), std::out_of_range);
}
