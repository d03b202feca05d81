/*
 * Plays through skipped days against a server and checks that rewards, objectives, events and the
 * place among rivals move on. One test lives thirty days: it logs in, runs a frame, claims the
 * day's reward, looks at the event, races, claims what that earned and saves. The next login
 * builds on that save, so a day must not end before it is done. The other test checks where rivals
 * come from at a higher rank.
 */
#include <algorithm>

#include "career/CupManager.h"
#include "career/Leagues.h"
#include "career/RivalsManager.h"
#include "core/values/Constants.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/MailRewards.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "progression/RewardClaims.h"
#include "progression/days/LoginDays.h"
#include "race/rules/SettleRace.h"
#include "reports/PaperRace.h"
#include "social/events/ClaimEventPlace.h"
#include "store/LootGrants.h"
#include "tests/app/ServerDays.h"

namespace vexa {
namespace {

// A player who comes for a few races each day. Between the days, only the server's record is left of him.
class DailyLife : public ServerDays {
protected:
    // Counts from 0 for the first row, so a smaller result is a better place. If the player has no
    // row, the result is the number of rows.
    static int PlaceAmongRivals() {
        const std::vector<PlayerItemData> rows = RivalsManager::Instance().Standings();
        const auto own = std::ranges::find(rows, PlayerData::Self->Profile.Id, &PlayerItemData::Id);
        return static_cast<int>(own - rows.begin());
    }
    // Each OpenOwnedChest has to lower SilverChestsUnlocked, or the loop after the races never
    // ends.
    static void Race(int races) {
        CupManager::Instance().Initialize("street");
        for (int race = 0; race < races; ++race) SettleRace(*DriveOnPaper(/*place=*/Random::Shared().Range(0, 3)));
        while (PlayerData::Self->Wallet.LootBoxData.SilverChestsUnlocked > 0) OpenOwnedChest(LootBoxType::Silver);
    }
    static int ClaimObjectives() {
        int claimed = 0;
        for (const auto& track : PlayerData::Self->RewardTracks->DailyObjectives->Tracks)
            claimed += ClaimObjective(*track);
        return claimed;
    }
    // CountToday may be true just once a day, so a second call of ClaimDay on the same day would
    // fail the test.
    static void ClaimDay() {
        EXPECT_TRUE(LoginDays::CountToday());
        EXPECT_EQ(LoginDays::GetUnclaimedLoginRewards(/*isVip=*/false), 1);
        GiveRewards({LoginDays::Take(/*isVip=*/false, /*isDoubled=*/false).value()}, "loginCalendar");
        EXPECT_FALSE(LoginDays::CountToday());
    }
};

TEST_F(DailyLife, BringsSomethingOnEachDayOfAMonth) {
    // A fixed seed, so that draws from the shared generator start from the same state in each run.
    Random::Shared() = Random(3);
    int placeOnFirstDay = 0, rewardedPlaces = 0;
    for (int day = 1; day <= 30; ++day) {
        SCOPED_TRACE("day " + std::to_string(day));
        if (day > 1) ASSERT_TRUE(LogInAfterDays(1));
        World::Instance().Frame(0.02f);  // pays what yesterday's objectives have earned
        const auto& objectives = PlayerData::Self->RewardTracks->DailyObjectives->Tracks;
        ASSERT_FALSE(objectives.empty());
        for (const auto& track : objectives) {
            EXPECT_FALSE(track->Completed) << "yesterday's " << track->Asset->DailyObjectiveTrackId();
            EXPECT_EQ(track->ProgressData.ProgressAmount, 0);
        }
        ClaimDay();

        // On the first day of each week, the player drives a lap for the event. On the second day, a letter brings the
        // reward for his place.
        const bool isFirstOfWeek = day % 7 == 1, isSecondOfWeek = day % 7 == 2;
        auto event = LoadEvent();
        ASSERT_TRUE(event);
        // Checked both ways: the reward must show on days 2, 9, 16, 23 and 30, and on no other
        // day. These are the five places counted at the end.
        EXPECT_EQ(event->EventState == EventState::Reward, isSecondOfWeek);
        if (event->EventState == EventState::Reward) {
            const std::string message = event->EventRewardData->MessageId;
            EXPECT_TRUE(ClaimEventPlace(message));
            EXPECT_FALSE(ClaimEventPlace(message));
            ++rewardedPlaces;
        }
        if (isFirstOfWeek) {
            ASSERT_TRUE(Join(event));
            DriveLap(*event, 0.8f);  // faster than all others
        }

        if (day == 1) {
            placeOnFirstDay = PlaceAmongRivals();
            EXPECT_FALSE(Leagues::IsOpen(MasterCatalog::GetLeague("rally")));
        }
        Race(6);
        EXPECT_GE(ClaimObjectives(), 1);
        // The second round must find nothing left, which shows that no objective pays twice.
        EXPECT_EQ(ClaimObjectives(), 0);
        while (const auto step = TakeCareerStep()) GiveRewards({*step}, "careerPath");
        MailRewards::Settle();
        ASSERT_TRUE(WaitUntilSaved());
    }
    EXPECT_EQ(rewardedPlaces, 5);
    EXPECT_EQ(StatsManager::Instance().StatDictionary.at(StatIds::DAYS_PLAYED)->Amount, 30);
    EXPECT_TRUE(Leagues::IsOpen(MasterCatalog::GetLeague("rally")));
    EXPECT_LT(PlaceAmongRivals(), placeOnFirstDay) << "the player has passed rivals in this month";
}

TEST_F(DailyLife, BringsRivalsFromTheServerToAPlayerOfAHigherRank) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    // The limit itself already counts as a higher rank: the test expects rivals from the server at
    // exactly this value.
    progression.Rank = Constants::FAKED_RIVALS_RANK_LIMIT;
    progression.CareerTrophies = 400;  // only drivers with about as many trophies become his rivals
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    ASSERT_TRUE(WaitUntilSaved());
    // Tells the server's drivers from other rows by their id. It reads the standings anew on each
    // call, so the wait below can notice when they arrive.
    const auto fromServer = [] {
        return std::ranges::count_if(RivalsManager::Instance().Standings(),
                                     [](const PlayerItemData& row) { return row.Id.starts_with("driver-"); });
    };
    EXPECT_TRUE(game.Happens([&] { return fromServer() > 0; }));
    EXPECT_EQ(RivalsManager::Instance().Standings().size(), 25u) << "24 rivals and the player";
    EXPECT_EQ(RivalsManager::Instance().Nearest(2).size(), 2u) << "the next cup needs two rivals near the player";
}

}  // namespace
}  // namespace vexa
