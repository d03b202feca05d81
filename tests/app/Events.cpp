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
    // Kills the game, and so loses what it hasn't saved yet. End would still write the device's file, so the file is
    // put back to what it was before.
    void Die() {
        game.StopServer();
        const auto file = AccountGame::KeptFile(), aside = Folder / "aside";
        std::filesystem::remove(aside);
        if (std::filesystem::exists(file)) std::filesystem::copy(file, aside);
        AccountGame::End();
        std::filesystem::remove(file);
        if (std::filesystem::exists(aside)) std::filesystem::rename(aside, file);
        game.StartServer();
    }
    // The number of all things that a reward may bring.
    static int Goods() {
        int goods = 0;
        for (const Currency& currency : PlayerData::Self->Wallet.Currencies) goods += currency.Amount;
        for (const auto& car : PlayerData::Self->Inventory.CarDatas) goods += car->Amount;
        for (const auto& part : PlayerData::Self->Inventory.CarPartDatas) goods += part->Amount;
        return goods;
    }
    // Opens the challenge: the one that the device has stored, or else the one that runs now.
    void OpenChallenge() {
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

// The game is killed twice: before the reward for the place was saved, and after that.
TEST_F(Events, APlaceIsPaidOnceWhenTheGameIsKilled) {
    const auto event = LoadEvent();
    ASSERT_TRUE(event);
    EXPECT_EQ(event->EventState, EventState::Joinable);
    ASSERT_TRUE(Join(event));
    DriveLap(*event, 0.8f);  // faster than all others

    ASSERT_TRUE(LogInAfterDays(2));
    const auto place = LoadEvent();
    ASSERT_EQ(place->EventState, EventState::Reward);
    const std::string message = place->EventRewardData->MessageId;
    const int before = Goods();
    ASSERT_TRUE(WaitUntilSaved());

    game.StopServer();
    EXPECT_TRUE(ClaimEventPlace(message));
    EXPECT_GT(Goods(), before);
    Die();
    ASSERT_TRUE(LogIn());
    EXPECT_EQ(Goods(), before) << "the killed game hadn't saved the reward";
    ASSERT_EQ(LoadEvent()->EventState, EventState::Reward) << "a lost reward can be claimed again";

    EXPECT_TRUE(ClaimEventPlace(message));
    EXPECT_FALSE(ClaimEventPlace(message));
    const int after = Goods();
    EXPECT_GT(after, before);
    ASSERT_TRUE(WaitUntilSaved());
    Die();  // before the server was told to forget the message
    ASSERT_TRUE(LogIn());
    EXPECT_NE(LoadEvent()->EventState, EventState::Reward);
    EXPECT_FALSE(ClaimEventPlace(message));
    EXPECT_EQ(Goods(), after);

    MailRewards::Settle();
    ASSERT_TRUE(game.Happens([&] {
        return !std::ranges::count(PlayerData::Self->Mailbox.PlayerMessages, message,
                                   &PlayerMailboxMessageDTO::MessageId);
    }));
    ASSERT_TRUE(WaitUntilSaved());
    ASSERT_TRUE(LogIn());
    EXPECT_NE(LoadEvent()->EventState, EventState::Reward);
    EXPECT_TRUE(MailRewards::IsPaid(message));
    const std::string id = std::exchange(PlayerData::Self->Profile.Id, "a sister");
    EXPECT_FALSE(MailRewards::IsPaid(message)) << "another player of this device has a message of her own";
    PlayerData::Self->Profile.Id = id;
}

TEST_F(Events, TheMessageNamesThePlaceThatTheBoardShows) {
    const auto event = LoadEvent();
    ASSERT_TRUE(Join(event));
    DriveLap(*event, 1.2f);  // slower than others
    ASSERT_TRUE(LogInAfterDays(2));
    const auto place = LoadEvent();
    ASSERT_EQ(place->EventState, EventState::Reward);
    bool isLoaded = false;
    EventRaceManager::Instance().GetEventLeaderboard(event, [&] { isLoaded = true; });
    ASSERT_TRUE(game.Happens([&] { return isLoaded; }));
    EXPECT_GT(event->PlayerPosition(), 1);
    EXPECT_EQ(place->EventRewardData->EventPlacement->Placement, event->PlayerPosition());
    EXPECT_EQ(place->EventRewardData->EventPlacement->PoolSize, static_cast<int>(event->Leaderboard->size()));
}

TEST_F(Events, TicketsComeBackUpToTheMostFreeOnes) {
    const int most = GameConfig::Economy.MaxFreeTicketsAmount;
    EXPECT_EQ(EventTickets::Count(), GameConfig::Economy.StartingEventTicketAmount);
    while (EventTickets::Pay()) {
    }
    EXPECT_EQ(EventTickets::Count(), 0);
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), 0) << "none is due yet";
    ASSERT_TRUE(WaitUntilSaved());
    ASSERT_TRUE(LogInAfterDays(2));
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most);
    EXPECT_EQ(EventTickets::NextIn(), 0);

    // The wait for the next ticket begins when Pay takes the first one. PayAgain, for another try, begins no wait.
    EXPECT_TRUE(EventTickets::PayAgain());
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most) << "no wait had begun, so the ticket comes back at once";
    EXPECT_TRUE(EventTickets::Pay());
    EventTickets::Refresh();
    EXPECT_EQ(EventTickets::Count(), most - 1) << "the wait has only begun";

    // The game ends before the paid race has begun.
    ASSERT_TRUE(WaitUntilSaved());
    ASSERT_TRUE(LogIn());
    EventTickets::GiveBack();
    EventTickets::GiveBack();
    EXPECT_EQ(EventTickets::Count(), most) << "the ticket of that race comes back, once";
    EXPECT_TRUE(EventTickets::Pay());
    EventTickets::Use();
    EventTickets::GiveBack();
    EXPECT_EQ(EventTickets::Count(), most - 1);
}

TEST_F(Events, AChallengeRunsEndsAndPaysOnce) {
    OpenChallenge();
    const EventDefinition event = challenge.ActiveRaceEvent->Data;
    EXPECT_EQ(challenge.GetMilestonePoints("another", 40), 40);
    EXPECT_EQ(challenge.GetMilestonePoints(event.Car, 40), 48) << "the challenge's own car gets a fifth more";
    constexpr int points = 340 + 340 / 5;  // enough for the milestones at 50, 150 and 350
    challenge.FinishRace(event.Car, 340);
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, points);

    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 50);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(WaitUntilSaved());
    game.StopServer();
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 150);
    Die();
    ASSERT_TRUE(LogIn());
    OpenChallenge();
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, points);
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 150) << "this claim was lost, together with its reward";
    EXPECT_EQ(challenge.ClaimReward()->PointsRequired, 350);
    EXPECT_FALSE(challenge.ClaimReward());
    EXPECT_TRUE(challenge.ClaimPlacementRewards().empty()) << "the challenge hasn't ended yet";

    ASSERT_TRUE(LogInAfterDays(5));  // a challenge lasts 4 days
    int refusals = 0;
    const LogListener earlier = SetLogListener(
        [&](LogLevel, std::string_view line) { refusals += line.find("this score can't be") != line.npos; });
    OpenChallenge();
    SetLogListener(earlier);
    EXPECT_EQ(refusals, 0) << "the server has had these points for days, so they aren't sent again";
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::Ended);
    EXPECT_GT(challenge.ActiveRaceEvent->Position, 0);
    challenge.FinishRace(event.Car, 40);
    EXPECT_EQ(challenge.ActiveRaceEvent->Points, points) << "a race after the end doesn't count";
    std::vector<std::string> claims;  // each once; a claim may bring several rewards
    for (const RewardDataDTO& reward : challenge.ClaimPlacementRewards())
        if (claims.empty() || claims.back() != reward.Claim) claims.push_back(reward.Claim);
    EXPECT_EQ(claims, (std::vector{event.Id + " 2", event.Id + " 3", event.Id + " place"}))
        << "the claims of the second and the third milestone weren't saved, so these are paid now";
    EXPECT_TRUE(challenge.ClaimPlacementRewards().empty());
    challenge.StartEvent(event);
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::None) << "it is over, and doesn't begin again";
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(WaitUntilSaved());
    ASSERT_TRUE(LogIn());
    OpenChallenge();
    EXPECT_NE(challenge.ActiveRaceEvent->Data.Id, event.Id) << "the next challenge has begun";
}

TEST_F(Events, ARankingThatComesTooLateIsNotTakenForThatOfTheNextChallenge) {
    OpenChallenge();
    bool isTaken = false;
    challenge.RefreshLeaderboard([&] { isTaken = true; });
    challenge.ActiveRaceEvent->Data.Id = "the next";
    ASSERT_TRUE(game.Happens([] { return !Backend::Instance()->IsRequesting(); }));
    EXPECT_FALSE(isTaken);
}

// The configuration lists the rewards from the best places to the worst. Trophies, which open leagues, change nothing.
TEST_F(Events, APlacePaysItsRewardWhateverLeaguesAreOpen) {
    for (const int trophies : {0, 100'000}) {
        PlayerData::Self->Progression.CareerTrophies = trophies;
        for (const bool isVip : {false, true}) {
            const auto& rows =
                isVip ? GameConfig::Economy.VipDailyRaceEventRewards : GameConfig::Economy.DailyRaceEventRewards;
            std::size_t row = 0;  // each of the places below belongs to the next row
            for (const int placement : {1, 2, 7, 17, 100}) {
                EventPlacementDTO place;
                place.Placement = placement;
                place.PoolSize = 100;
                place.VipEvent = isVip;
                const std::vector<RewardDataDTO> rewards = MailRewards::RewardsOf(place);
                ASSERT_EQ(rewards.size(), 1u) << placement;
                EXPECT_EQ(rewards[0].Id, rows.at(row).Id) << placement;
                EXPECT_EQ(rewards[0].Amount, rows.at(row).Amount) << placement;
                ++row;
            }
        }
    }
}

TEST_F(Events, AChallengeWithoutPointsMakesRoomForTheNext) {
    OpenChallenge();
    const std::string first = challenge.ActiveRaceEvent->Data.Id;
    ASSERT_TRUE(LogInAfterDays(5));  // a challenge lasts 4 days
    OpenChallenge();
    EXPECT_NE(challenge.ActiveRaceEvent->Data.Id, first);
    EXPECT_EQ(challenge.EventStatus(), RaceEventStatus::Active);
}

// The clock was 30 days ahead, and is set right again.
TEST_F(Events, AChallengeFromTheFutureGivesWayToTodays) {
    OpenChallenge();
    const std::string today = challenge.ActiveRaceEvent->Data.Id;
    ASSERT_TRUE(LogInAfterDays(30));
    Preferences::Delete(RaceEventController::Stored);  // the device forgets today's challenge
    OpenChallenge();
    ASSERT_NE(challenge.ActiveRaceEvent->Data.Id, today);
    ASSERT_TRUE(LogInAfterDays(-30));
    OpenChallenge();
    EXPECT_EQ(challenge.ActiveRaceEvent->Data.Id, today);
}

TEST_F(Events, AChallengeKeepsItsPointsAndClaimsWhenTheClockWasWrong) {
    OpenChallenge();
    const std::string today = challenge.ActiveRaceEvent->Data.Id;
    challenge.FinishRace("another", 80);
    ASSERT_TRUE(challenge.ClaimReward());
    const auto save = [&] {
        ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
        ASSERT_TRUE(WaitUntilSaved());
    };
    const auto saveAndCome = [&](int days) {
        save();
        ASSERT_TRUE(LogInAfterDays(days));
        OpenChallenge();
    };
    for (const int days : {-1, -5, -365, 5, 365}) {
        saveAndCome(days);
        saveAndCome(-days);
        EXPECT_EQ(challenge.ActiveRaceEvent->Data.Id, today) << days;
        EXPECT_EQ(challenge.ActiveRaceEvent->Points, 80) << days;
        EXPECT_FALSE(challenge.ClaimReward()) << days;
    }

    // The clock is set back, and then to a month after today: the challenge has ended in the meantime, and still pays.
    saveAndCome(-30);
    saveAndCome(60);
    const EventDefinition paid = challenge.ActiveRaceEvent->Data;
    EXPECT_EQ(paid.Id, today);
    EXPECT_FALSE(challenge.ClaimPlacementRewards().empty());

    // The next challenge begins. Then the clock is set back to today, and the paid challenge is offered once more.
    OpenChallenge();
    save();
    ASSERT_TRUE(LogInAfterDays(-30));
    challenge.Initialize();
    challenge.StartEvent(paid);
    EXPECT_FALSE(challenge.ActiveRaceEvent) << "a paid challenge can't be joined again";
}

// The clock runs ahead by 30 days, so the event seems to be over. The clock is set right while the server is off. Then
// the player drives his lap.
TEST_F(Events, AnEventStillPaysAfterAClockThatRanAhead) {
    const auto event = LoadEvent();
    ASSERT_TRUE(Join(event));
    ASSERT_TRUE(LogInAfterDays(30));
    ASSERT_TRUE(LoadEvent());
    game.StopServer();
    server::Clock::Skipped -= 30 * 86400;
    game.StartServer();
    ASSERT_TRUE(LogIn());
    DriveLap(*event, 0.8f);
    ASSERT_TRUE(LogInAfterDays(2));
    EXPECT_EQ(LoadEvent()->EventState, EventState::Reward);
}

}  // namespace
