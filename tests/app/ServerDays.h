#pragma once

#include "app/Boot.h"
#include "backend/ServerAPI.h"
#include "backend/second/Backend.h"
#include "career/events/EventRaceManager.h"
#include "engine/base/Application.h"
#include "player/record/PlayerData.h"
#include "protocol/GhostData.h"
#include "server/Clock.h"
#include "tests/player/Account.h"
#include "tests/server/DriveAgain.h"

namespace vexa {

// For tests in which days pass between two logins. Only the server's clock is moved.
class ServerDays : public Account {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        ConnectRooms();
        game.StartServer();
        ASSERT_TRUE(LogIn());
    }
    void TearDown() override { AccountGame::End(); }

    bool LogIn() { return LogInAfterDays(0); }
    bool LogInAfterDays(int days) {
        server::Clock::Skipped += days * 86400;
        if (!game.LogIn()) return false;  // also removes all objects of the last login
        const Json ports = ParseJson(Files::Read(Folder / "server/ports.json").value_or("")).Value;
        EnvironmentSetting& settings = EnvironmentSettings::Active();
        settings.BackendPort = static_cast<int>(ports["Backend"].AsInt());
        settings.BackendIsHttps = true;
        Object::Create("Second Backend").Add<Backend>();
        return true;
    }
    bool WaitUntilSaved() {
        return game.Happens([&] { return game.Service->IsSaved(); });
    }
    // An earlier event whose reward waits for the player, or else today's event.
    std::shared_ptr<RaceEventData> LoadEvent() {
        bool isLoaded = false;
        EventRaceManager::Instance().GetEventRaces([&] { isLoaded = true; });
        EXPECT_TRUE(game.Happens([&] { return isLoaded; }));
        return EventRaceManager::Instance().AvailableDailyEvents().at(0);  // throws where there is none
    }
    bool Join(const std::shared_ptr<RaceEventData>& event) {
        bool hasJoined = false;
        EventRaceManager::Instance().JoinEventRace([&] { hasJoined = true; }, event);
        return game.Happens([&] { return hasJoined; });
    }
    // Sends a lap for the event: the best one that comes with the game, but driven in `part` of its time. With less
    // than 1, the player is faster than everybody else.
    static void DriveLap(const RaceEventData& event, float part) {
        GhostDTO ghost =
            FromJson<GhostDTO>(Files::ReadJson(Files::Content() / "ghosts" / (event.TrackId + ".json"))[0]);
        const Data3D path = GhostData::Parse(ghost.GhostData).Unpack();
        ghost.GhostData = GhostData::Pack(DriveAgain(path, ghost.Time * part, ghost.Time)).Text();
        ghost.Time *= part;
        ghost.EventGhostData = {event.EventId, event.PoolId};
        ghost.Player.emplace().Id = PlayerData::Self->Profile.Id;
        bool isSent = false;
        ServerAPI::VexaEventAPI::SendGhost([&](const auto&) { isSent = true; }, ghost, /*sendLeaderboards=*/true);
        EXPECT_TRUE(AccountGame::Happens([&] { return isSent; }));
    }

    AccountGame game{Folder};
};

}  // namespace vexa
