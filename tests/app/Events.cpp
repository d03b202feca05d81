#include <algorithm>

#include "app/Boot.h"
#include "backend/GameConfig.h"
#include "backend/ServerAPI.h"
#include "backend/second/Backend.h"
#include "career/EventRaceManager.h"
#include "career/events/EventTickets.h"
#include "career/events/RaceEventController.h"
#include "engine/base/Application.h"
#include "player/MailRewards.h"
#include "protocol/GhostData.h"
#include "server/Clock.h"
#include "social/events/ClaimEventPlace.h"
#include "tests/player/Account.h"

using namespace vexa;

namespace {

// Days pass between two logins, as the server's clock says.
class Events : public Account {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        ConnectRooms();
        game.StartServer();
        ASSERT_TRUE(Come());
    }
    void TearDown() override {
        AccountGame::End();
        server::Clock::Skipped = 0;
    }

    bool Come(int days = 0) {
        server::Clock::Skipped += days * 86400;
        if (!game.LogIn()) return false;
        const Json ports = ParseJson(Files::Read(Folder / "server/ports.json").value_or("")).Value;
        EnvironmentSetting& settings = EnvironmentSettings::Active();
        settings.BackendPort = static_cast<int>(ports["Backend"].AsInt());
        settings.BackendIsHttps = true;
        Object::Create("Second Backend").Add<Backend>();
        return true;
    }
    // The game is killed: what isn't saved yet is lost.
    void Die() {
        game.StopServer();
        AccountGame::End();
        game.StartServer();
    }
    bool IsSaved() {
        return game.Happens([&] { return game.Service->IsSaved(); });
    }
    std::shared_ptr<RaceEventData> Load() {
        bool isLoaded = false;
        EventRaceManager::Instance().GetEventRaces([&] { isLoaded = true; });
        return game.Happens([&] { return isLoaded; }) ? EventRaceManager::Instance().AvailableDailyEvents().front()
                                                      : nullptr;
    }
    // Everything that a reward may bring.
    static int Goods() {
        int goods = 0;
        for (const Currency& currency : PlayerData::Self->Wallet.Currencies) goods += currency.Amount;
        for (const auto& car : PlayerData::Self->Inventory.CarDatas) goods += car->Amount;
        for (const auto& part : PlayerData::Self->Inventory.CarPartDatas) goods += part->Amount;
        return goods;
    }

    AccountGame game{Folder};
};

void DriveLap(const RaceEventData& event, float seconds) {
    Data3D path;
    for (int i = 0; i <= 100; ++i) {
        DataPoint point;
        point.X = static_cast<float>(i) + 0.123f * static_cast<float>(i % 7);
        point.TimeStamp = seconds * static_cast<float>(i) / 100;
        path.Points.push_back(point);
    }
    GhostDTO ghost;
    ghost.Time = seconds;
    ghost.GhostData = GhostData::Pack(path).Text();
    ghost.EventGhostData = {event.EventId, event.PoolId};
    ghost.Player.emplace().Id = PlayerData::Self->Profile.Id;
    bool isSent = false;
    ServerAPI::VexaEventAPI::SendGhost([&](const auto&) { isSent = true; }, ghost, true);
    EXPECT_TRUE(AccountGame::Happens([&] { return isSent; }));
}

TEST_F(Events, APlaceIsPaidOnceWhateverIsClosed) {
    const auto event = Load();
    ASSERT_TRUE(event);
    EXPECT_EQ(event->EventState, EventState::Joinable);
    bool hasJoined = false;
    EventRaceManager::Instance().JoinEventRace([&] { hasJoined = true; }, event);
    ASSERT_TRUE(game.Happens([&] { return hasJoined; }));
    DriveLap(*event, 30);

    ASSERT_TRUE(Come(2));
    const auto place = Load();
    ASSERT_EQ(place->EventState, EventState::Reward);
    const std::string message = place->EventRewardData->MessageId;
    const int before = Goods();
    ASSERT_TRUE(IsSaved());

    game.StopServer();
    EXPECT_TRUE(ClaimEventPlace(message));
    EXPECT_GT(Goods(), before);
    Die();
    ASSERT_TRUE(Come());
    EXPECT_EQ(Goods(), before) << "the reward was lost";
    ASSERT_EQ(Load()->EventState, EventState::Reward) << "so it can be claimed again";

    EXPECT_TRUE(ClaimEventPlace(message));
    EXPECT_FALSE(ClaimEventPlace(message));
    const int after = Goods();
    EXPECT_GT(after, before);
    ASSERT_TRUE(IsSaved());
    Die();  // before the server was told to forget the message
    ASSERT_TRUE(Come());
    EXPECT_NE(Load()->EventState, EventState::Reward);
    EXPECT_FALSE(ClaimEventPlace(message));
    EXPECT_EQ(Goods(), after);

    MailRewards::Settle();
    ASSERT_TRUE(game.Happens([&] {
        return !std::ranges::count(PlayerData::Self->Mailbox.PlayerMessages, message,
                                   &PlayerMailboxMessageDTO::MessageId);
    }));
    ASSERT_TRUE(IsSaved());
    ASSERT_TRUE(Come());
    EXPECT_NE(Load()->EventState, EventState::Reward);
}

TEST_F(Events, TicketsComeBackUpToTheFreeOnes) {
    const int most = GameConfig::Economy.MaxFreeTicketsAmount;
    EXPECT_EQ(EventTickets::Count(), GameConfig::Economy.StartingEventTicketAmount);
    while (EventTickets::Pay()) {
    }
    EXPECT_EQ(EventTickets::Count(), 0);
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), 0) << "none is due yet";
    ASSERT_TRUE(IsSaved());
    ASSERT_TRUE(Come(2));
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most);
    EXPECT_EQ(EventTickets::NextIn(), 0);
    EXPECT_TRUE(EventTickets::Pay());
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most - 1) << "the clock starts with the first one spent";
}

TEST_F(Events, AChallengeRunsEndsAndPaysOnce) {
    RaceEventController& challenge = RaceEventController::Instance();
    const auto follow = [&] {
        challenge.Initialize();
        ASSERT_TRUE(game.Happens([] { return Backend::Instance()->HasLoggedIn; }));
        bool isKnown = false;
        if (challenge.ActiveRaceEvent)
            challenge.RefreshLeaderboard([&] { isKnown = true; });
        else
            challenge.StartEventIfAvailable([&] { isKnown = true; });
        ASSERT_TRUE(game.Happens([&] { return isKnown; }));
    };
    follow();
    const EventDefinition event = challenge.ActiveRaceEvent->Data;
    EXPECT_EQ(challenge.GetMilestonePoints("another", 40), 40);
    EXPECT_EQ(challenge.GetMilestonePoints(event.Car, 40), 48);
    challenge.FinishRace(event.Car, 340);
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, 408);

    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 50);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(IsSaved());
    game.StopServer();
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 150);
    Die();
    ASSERT_TRUE(Come());
    follow();
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, 408);
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 150) << "its reward was lost with it";
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 350);
    EXPECT_FALSE(challenge.ClaimReward());
    EXPECT_TRUE(challenge.ClaimPlacementRewards().empty()) << "not before the end";

    ASSERT_TRUE(Come(5));
    follow();
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::Ended);
    EXPECT_GT(challenge.ActiveRaceEvent->Position, 0);
    challenge.FinishRace(event.Car, 40);
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, 408);
    EXPECT_FALSE(challenge.ClaimPlacementRewards().empty());
    EXPECT_TRUE(challenge.ClaimPlacementRewards().empty());
    challenge.StartEvent(event);
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::None);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(IsSaved());
    ASSERT_TRUE(Come());
    follow();
    EXPECT_NE(challenge.ActiveRaceEvent->Data.Id, event.Id) << "the next one";
}

}  // namespace
