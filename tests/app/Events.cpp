#include <algorithm>
#include <filesystem>

#include "backend/GameConfig.h"
#include "backend/second/Backend.h"
#include "career/events/EventTickets.h"
#include "career/events/RaceEventController.h"
#include "engine/base/Preferences.h"
#include "player/MailRewards.h"
#include "social/events/ClaimEventPlace.h"
#include "tests/app/ServerDays.h"

using namespace vexa;

namespace {

class Events : public ServerDays {
protected:
    // The game is killed: what isn't saved yet is lost.
    void Die() {
        game.StopServer();
        const auto file = AccountGame::KeptFile(), pocket = Folder / "pocket";
        std::filesystem::remove(pocket);
        if (std::filesystem::exists(file)) std::filesystem::copy(file, pocket);
        AccountGame::End();
        std::filesystem::remove(file);  // what only a game that is closed can keep
        if (std::filesystem::exists(pocket)) std::filesystem::rename(pocket, file);
        game.StartServer();
    }
    // Everything that a reward may bring.
    static int Goods() {
        int goods = 0;
        for (const Currency& currency : PlayerData::Self->Wallet.Currencies) goods += currency.Amount;
        for (const auto& car : PlayerData::Self->Inventory.CarDatas) goods += car->Amount;
        for (const auto& part : PlayerData::Self->Inventory.CarPartDatas) goods += part->Amount;
        return goods;
    }
    // The challenge that is stored, or else the one that runs now.
    void Follow() {
        challenge.Initialize();
        ASSERT_TRUE(game.Happens([] { return Backend::Instance()->HasLoggedIn; }));
        bool isKnown = false;
        if (challenge.ActiveRaceEvent)
            challenge.RefreshLeaderboard([&] { isKnown = true; });
        else
            challenge.StartEventIfAvailable([&] { isKnown = true; });
        ASSERT_TRUE(game.Happens([&] { return isKnown; }));
    }

    RaceEventController& challenge = RaceEventController::Instance();
};

TEST_F(Events, APlaceIsPaidOnceWhateverIsClosed) {
    const auto event = Load();
    ASSERT_TRUE(event);
    EXPECT_EQ(event->EventState, EventState::Joinable);
    ASSERT_TRUE(Join(event));
    DriveLap(*event, 0.8f);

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
    EXPECT_TRUE(MailRewards::IsPaid(message));
    const std::string id = std::exchange(PlayerData::Self->Profile.Id, "a sister");
    EXPECT_FALSE(MailRewards::IsPaid(message)) << "another player of this device has a place of her own";
    PlayerData::Self->Profile.Id = id;
}

TEST_F(Events, TheLetterNamesThePlaceThatTheBoardShows) {
    const auto event = Load();
    ASSERT_TRUE(Join(event));
    DriveLap(*event, 1.2f);
    ASSERT_TRUE(Come(2));
    const auto place = Load();
    ASSERT_EQ(place->EventState, EventState::Reward);
    bool isLoaded = false;
    EventRaceManager::Instance().GetEventLeaderboard(event, [&] { isLoaded = true; });
    ASSERT_TRUE(game.Happens([&] { return isLoaded; }));
    EXPECT_GT(event->PlayerPosition(), 1);
    EXPECT_EQ(place->EventRewardData->EventPlacement->Placement, event->PlayerPosition());
    EXPECT_EQ(place->EventRewardData->EventPlacement->PoolSize, static_cast<int>(event->Leaderboard->size()));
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
    EXPECT_TRUE(EventTickets::PayAgain());
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most) << "another try leaves the clock as it was, and that had run out";
    EXPECT_TRUE(EventTickets::Pay());
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most - 1) << "the clock starts with the first one spent";
    ASSERT_TRUE(IsSaved());
    ASSERT_TRUE(Come());
    EventTickets::GiveBack();
    EventTickets::GiveBack();
    EXPECT_EQ(EventTickets::Count(), most) << "comes back once to a player whose game ended before the race";
    EXPECT_TRUE(EventTickets::Pay());
    EventTickets::Use();
    EventTickets::GiveBack();
    EXPECT_EQ(EventTickets::Count(), most - 1);
}

TEST_F(Events, AChallengeRunsEndsAndPaysOnce) {
    Follow();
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
    Follow();
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, 408);
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 150) << "its reward was lost with it";
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 350);
    EXPECT_FALSE(challenge.ClaimReward());
    EXPECT_TRUE(challenge.ClaimPlacementRewards().empty()) << "not before the end";

    ASSERT_TRUE(Come(5));
    int refusals = 0;
    const LogListener earlier = SetLogListener(
        [&](LogLevel, std::string_view line) { refusals += line.find("this score can't be") != line.npos; });
    Follow();
    SetLogListener(earlier);
    EXPECT_EQ(refusals, 0) << "its points came long ago";
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::Ended);
    EXPECT_GT(challenge.ActiveRaceEvent->Position, 0);
    challenge.FinishRace(event.Car, 40);
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, 408);
    std::vector<std::string> claims;  // another device's have the same names
    for (const RewardDataDTO& reward : challenge.ClaimPlacementRewards())
        if (claims.empty() || claims.back() != reward.Claim) claims.push_back(reward.Claim);
    EXPECT_EQ(claims, (std::vector{event.Id + " 2", event.Id + " 3", event.Id + " place"}));
    EXPECT_TRUE(challenge.ClaimPlacementRewards().empty());
    challenge.StartEvent(event);
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::None);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(IsSaved());
    ASSERT_TRUE(Come());
    Follow();
    EXPECT_NE(challenge.ActiveRaceEvent->Data.Id, event.Id) << "the next one";
}

TEST_F(Events, ARankingThatComesLateIsntThatOfTheNextChallenge) {
    Follow();
    bool isTaken = false;
    challenge.RefreshLeaderboard([&] { isTaken = true; });
    challenge.ActiveRaceEvent->Data.Id = "the next";
    ASSERT_TRUE(game.Happens([] { return !Backend::Instance()->IsRequesting(); }));
    EXPECT_FALSE(isTaken);
}

TEST_F(Events, APlacePaysTheRowOfItsTierWhateverLeaguesAreOpen) {
    for (int& trophies = PlayerData::Self->Progression.CareerTrophies; const int each : {0, 100'000}) {
        trophies = each;
        for (const bool isVip : {false, true}) {
            const auto& rows =
                isVip ? GameConfig::Economy.VipDailyRaceEventRewards : GameConfig::Economy.DailyRaceEventRewards;
            std::size_t row = 0;
            for (const int placement : {1, 2, 7, 17, 100}) {
                EventPlacementDTO place;
                place.Placement = placement;
                place.PoolSize = 100;
                place.VipEvent = isVip;
                const std::vector<RewardDataDTO> rewards = MailRewards::RewardsOf(place);
                ASSERT_EQ(rewards.size(), 1u) << placement;
                EXPECT_EQ(rewards[0].Id, rows.at(row).Id) << placement;
                EXPECT_EQ(rewards[0].Amount, rows.at(row++).Amount) << placement;
            }
        }
    }
}

TEST_F(Events, AChallengeWithoutPointsMakesRoomForTheNext) {
    Follow();
    const std::string first = challenge.ActiveRaceEvent->Data.Id;
    ASSERT_TRUE(Come(41));
    Follow();
    EXPECT_NE(challenge.ActiveRaceEvent->Data.Id, first);
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::Active);
}

TEST_F(Events, AChallengeOfDaysToComeGivesWayToTodays) {
    Follow();
    const std::string today = challenge.ActiveRaceEvent->Data.Id;
    ASSERT_TRUE(Come(30));
    Preferences::Delete(RaceEventController::Stored);
    Follow();
    ASSERT_NE(challenge.ActiveRaceEvent->Data.Id, today);
    ASSERT_TRUE(Come(-30));
    Follow();
    EXPECT_EQ(challenge.ActiveRaceEvent->Data.Id, today);
}

TEST_F(Events, AChallengeKeepsItsPointsAndMarksOverAWrongClock) {
    Follow();
    const std::string today = challenge.ActiveRaceEvent->Data.Id;
    challenge.FinishRace("another", 80);
    ASSERT_TRUE(challenge.ClaimReward());
    const auto come = [&](int days) {
        ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
        ASSERT_TRUE(IsSaved());
        ASSERT_TRUE(Come(days));
        Follow();
    };
    for (const int days : {-1, -5, -365, 5, 365}) {
        come(days);
        come(-days);
        EXPECT_EQ(challenge.ActiveRaceEvent->Data.Id, today) << days;
        EXPECT_EQ(challenge.ActiveRaceEvent->Points, 80) << days;
        EXPECT_FALSE(challenge.ClaimReward()) << days;
    }

    come(-30);
    come(60);
    EXPECT_EQ(challenge.ActiveRaceEvent->Data.Id, today) << "it ended while it was set aside";
    EXPECT_FALSE(challenge.ClaimPlacementRewards().empty());
    Follow();
    come(0);
    const EventDefinition next = challenge.ActiveRaceEvent->Data;
    ASSERT_TRUE(Come(-30));
    challenge.Initialize();
    EventDefinition paid = next;
    paid.Id = today;
    challenge.StartEvent(paid);
    EXPECT_FALSE(challenge.ActiveRaceEvent) << "it doesn't pay again";
}

TEST_F(Events, ADayThatAClockAheadHasEndedStillPays) {
    ASSERT_TRUE(Come(100));  // a day whose letter no other test has taken
    const auto event = Load();
    ASSERT_TRUE(Join(event));
    ASSERT_TRUE(Come(30));
    ASSERT_TRUE(Load());
    game.StopServer();
    server::Clock::Skipped -= 30 * 86400;
    game.StartServer();
    ASSERT_TRUE(Come());
    DriveLap(*event, 0.8f);
    ASSERT_TRUE(Come(2));
    EXPECT_EQ(Load()->EventState, EventState::Reward);
}

}  // namespace
