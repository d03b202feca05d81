#include "career/CupManager.h"

#include "app/Boot.h"
#include "career/CupCareer.h"
#include "career/CupStorage.h"
#include "career/RankingSystem.h"
#include "career/RivalsManager.h"
#include "core/flow/MainController.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "reports/GuestRace.h"

#include <gtest/gtest.h>

#include <set>

namespace vexa {
namespace {

TEST(RankingSystem, RatesEverybodyAgainstEverybody) {
    using RankingSystem::Player;
    const struct {
        std::vector<double> Scores;  // in finishing order
        std::vector<double> Changes;
    } cases[] = {// 30 trophies for taking part, 5 more for each driver behind, 5 fewer for each driver ahead
                 {{0, 0, 0, 0, 0, 0}, {55, 45, 35, 25, 15, 5}},
                 // 20 and 15 for taking part; a win against a stronger driver brings 7, and costs him as much
                 {{1000, 1200}, {27, 8}},
                 // 15 for taking part; the last driver would lose 10, but nobody who has reached 1200 falls below it
                 {{1205, 1205, 1205, 1205, 1205, 1205}, {40, 30, 20, 10, 0, -5}},
                 // 20 for taking part, without anybody to beat
                 {{700}, {20}}};
    for (const auto& [scores, changes] : cases) {
        std::vector<Player> players;
        for (std::size_t i = 0; i < scores.size(); ++i)
            players.emplace_back(std::to_string(i), scores[i], static_cast<int>(i) + 1);
        for (std::size_t i = 0; i < scores.size(); ++i) {
            Player rated = players[i];
            RankingSystem::RankingCalculator::CalculateTrophies(rated, players);
            EXPECT_EQ(rated.RatingChange, changes[i]) << "place " << i + 1 << " of " << scores.size();
        }
    }
}

class Cups : public testing::Test {
protected:
    void SetUp() override {
        Random::Shared() = Random(1);
        Preferences::Delete(RivalsManager::PREFS_RIVAL_JSON);
        ConnectRooms();
        GuestRace::SignIn();
        // A guest only borrows his car, and a borrowed car wins no trophies. So he gets it as his own.
        PlayerData::Self->Inventory.CarDatas.push_back(PlayerData::Self->PlayerBuilds.ActiveBuild()->Car);
        Manager = &CupManager::Instance();
        Manager->Initialize("street");
    }
    void TearDown() override {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    // Ends the cup's next race with the player at that place, counted from 0. The first place brings 55 trophies, and
    // each further place 10 fewer.
    CupRows Finish(std::size_t place) {
        CupRows rows;
        for (const auto& opponent : Manager->ActiveCupData->CupOpponentGhosts)
            rows.push_back(std::make_shared<CupCompetitorData>(*opponent));
        rows.insert(rows.begin() + static_cast<std::ptrdiff_t>(place),
                    std::make_shared<CupCompetitorData>(*PlayerData::Self));
        int gain = 55;
        for (const auto& row : rows) {
            row->TrophyGain = gain;
            gain -= 10;
        }
        Manager->UpdateCupStandings(rows);
        const std::shared_ptr<RaceObject> race = Manager->ActiveRace;
        Manager->UpdateCupProgress(*race);
        return rows;
    }
    // From the next cup on, each has a single race. Only a new player's first cup has three.
    static void LearnToDrive() { StatsManager::Instance().UpdateStat(CompletableStat("TutorialControlsComplete", 1)); }
    void RestartTheGame() {
        World::Instance().Clear();
        GuestRace::SignIn();
        Manager = &CupManager::Instance();
        Manager->Initialize("street");
    }

    CupManager* Manager = nullptr;
};

TEST_F(Cups, LeadANewPlayerThroughThreeTracks) {
    ASSERT_EQ(Manager->ActiveCupData->CupTracks.size(), 3u);
    EXPECT_EQ(Manager->ActiveCupData->CupStandings.size(), 6u);
    EXPECT_EQ(Manager->ActiveRace->BaseData.Opponents.size(), 5u);
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "1/3");
    Finish(1);
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "2/3");

    RestartTheGame();
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "2/3") << "the cup goes on after a restart";
    EXPECT_EQ(Manager->GetCupCompetitor("guest")->CupTrophies, 45);
    EXPECT_EQ(Manager->ActiveRace->RaceInfo.TrackData.Id, Manager->ActiveCupData->RemainingRaceIDs.front());

    Finish(0);
    const auto& stats = StatsManager::Instance();
    EXPECT_FALSE(stats.IsCompleted("TutorialCupComplete"));
    EXPECT_TRUE(CupCareer().IsCupUnfinished()) << "the last race is still to come";
    Finish(0);
    EXPECT_FALSE(CupCareer().IsCupUnfinished());
    EXPECT_TRUE(stats.IsCompleted("TutorialCupComplete"));
    EXPECT_TRUE(Manager->CupFinished);
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, 45 + 55 + 55);
    // The next cup has begun already. It has a single race.
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "1/1");
    EXPECT_EQ(Manager->GetCupCompetitor("guest")->CupTrophies, 0);
}

TEST_F(Cups, OfSeveralRacesPayByTheStandingsNotByTheLastRace) {
    LootBoxData& crates = PlayerData::Self->Wallet.LootBoxData;
    ASSERT_EQ(crates.UnclaimedChestPoints, 200);
    // With fewer trophies, UnclaimedChestPoints would stay full.
    PlayerData::Self->Progression.CareerTrophies = Gval::trophiesWithFullTank;
    for (const std::size_t place : {5, 5, 0}) Finish(place);
    const int paid = 200 - crates.UnclaimedChestPoints;
    EXPECT_LT(paid, Gval::chestPointsByPosition.front()) << "paid like a cup that was won";
    EXPECT_GE(paid, Gval::chestPointsByPosition.back());
    EXPECT_EQ(
        dynamic_cast<LeagueStat&>(*StatsManager::Instance().StatDictionary.at(Manager->ActiveLeague->StatId)).CupsWon,
        0);
}

TEST_F(Cups, AnOnlineRaceCountsAsACup) {
    const std::shared_ptr<CupData> leaguesCup = Manager->ActiveCupData;
    const auto& stat =
        dynamic_cast<LeagueStat&>(*StatsManager::Instance().StatDictionary.at(Manager->ActiveLeague->StatId));
    // All leagues share one entry of LeaguesProgression.
    const int& streak = PlayerData::Self->Progression.LeaguesProgression.emplace_back().CurrentStreak;
    Manager->PayOnlineRace(/*place=*/0, /*hasWon=*/true, /*trophies=*/27);
    EXPECT_EQ(stat.CupsFinished, 1);
    EXPECT_EQ(stat.CupsWon, 1);
    EXPECT_EQ(streak, 1);
    Manager->PayOnlineRace(/*place=*/1, /*hasWon=*/false, /*trophies=*/8);
    EXPECT_EQ(stat.CupsFinished, 2);
    EXPECT_EQ(stat.CupsWon, 1);
    EXPECT_EQ(streak, 0);
    EXPECT_EQ(Manager->ActiveCupData, leaguesCup) << "the league's own cup stays as it is";
    PlayerData::Self->Progression.CareerTrophies = 0;
    Manager->PayOnlineRace(/*place=*/3, /*hasWon=*/false, /*trophies=*/-10);
    EXPECT_EQ(Manager->LastReward->Trophies, 0) << "a player without trophies has none to lose";
}

// A cup pays its reward once at its end. An advertisement, watched later, triples the reward by paying the rest.
TEST_F(Cups, PayTheRestOfATripledReward) {
    LearnToDrive();
    PlayerData::Self->Progression.CareerTrophies = Gval::trophiesWithFullTank;
    Manager->SetRewardsMultiplier(3);
    EXPECT_FALSE(Manager->LastReward) << "there is nothing to triple yet";
    LootBoxData& crates = PlayerData::Self->Wallet.LootBoxData;
    const int points = Gval::chestPointsByPosition.front();
    const struct {
        int Unclaimed;      // crate points that the player can still win
        int Once, Tripled;  // what he has got after the cup, and after the advertisement
    } cases[] = {{5 * points, points, 3 * points}, {points + 10, points, points + 10}, {0, 0, 0}};
    for (const auto& c : cases) {
        Manager->SetActiveCup("street");
        crates.UnclaimedChestPoints = c.Unclaimed;
        Finish(0);
        EXPECT_EQ(c.Unclaimed - crates.UnclaimedChestPoints, c.Once);
        for (int i = 0; i < 2; ++i) Manager->SetRewardsMultiplier(3);  // the second call pays nothing more
        EXPECT_EQ(c.Unclaimed - crates.UnclaimedChestPoints, c.Tripled);
        EXPECT_EQ(Manager->LastReward->ChestPoints, c.Tripled);
    }
}

TEST_F(Cups, OfOneRaceStillHaveOneRaceAfterARestart) {
    LearnToDrive();
    Manager->SetActiveCup("street");
    // The cup's one track is drawn from a list. A restart mustn't make a race of each track in the list, nor go on with
    // the list's first track. So this cup gets the last one.
    const auto& list = Manager->CurrentCupInfo->Tracks;
    ASSERT_GT(list.size(), 1u);
    const std::string track = list.back().Id;
    Manager->ActiveCupData->RemainingRaceIDs = {track};
    Manager->UpdateCupProgress(RaceObject());  // ends no race of the cup, but stores it
    Manager->Initialize("street");             // reads it again, as after a restart
    EXPECT_EQ(Manager->ActiveRace->RaceInfo.TrackData.Id, track);
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "1/1");
}

TEST_F(Cups, StartAfreshWhenTheStoredCupIsUnreadable) {
    for (const char* key : {CupManager::CUP_DATA, CupPool::CUP_POOL_DATA}) Preferences::Set(key, "no cup at all");
    RestartTheGame();
    EXPECT_TRUE(Manager->Initialized);
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "1/3");
}

TEST_F(Cups, GoOnWhenTheCatalogHasLostARivalsCar) {
    Finish(1);
    Manager->ActiveCupData->CupOpponentGhosts.front()->Build.Car = std::make_shared<InventoryCarData>("gone", 1);
    CupStorage::Write(CupManager::CUP_DATA, ToJson(Manager->ActiveCupList));
    RestartTheGame();
    EXPECT_EQ(Manager->ActiveCupData->RaceCounter(), "2/3");
    for (const auto& rival : Manager->ActiveRace->BaseData.Opponents) EXPECT_TRUE(rival->Build.Car->BaseCarValues());
}

TEST_F(Cups, GoToTracksThatWereNotRacedLately) {
    LearnToDrive();
    // LaunchRace hands the race to a MainController. This one is disabled, so that it doesn't start the game.
    Object::Create("Main").Add<MainController>().SetEnabled(false);
    Manager->SetActiveCup("street");
    std::set<std::string> tracks;
    for (int cup = 0; cup < 9; ++cup) {
        Manager->LaunchRace();
        tracks.insert(Manager->previousTrack->Id);
        Finish(3);
        EXPECT_NE(Manager->nextTrack->Id, Manager->previousTrack->Id);
    }
    EXPECT_GE(tracks.size(), 7u) << "the cups of a beginner have seven tracks";
}

TEST_F(Cups, RivalsWhomThePlayerHasPassedHaveFewerTrophiesInTheLineUp) {
    LearnToDrive();
    int passed = 0;
    for (int cup = 0; cup < 20; ++cup) {
        Manager->SetActiveTrack("forest_4");
        const CupRows rows = Manager->LineUp();  // Finish adds the race's trophies to these rows
        const bool isWon = cup % 3 != 0;
        Finish(isWon ? 0 : 4);
        const int own = PlayerData::Self->ActiveCarTrophies();
        for (const std::string& name : RivalsManager::Instance().TakePassed())
            for (const auto& row : rows) {
                if (row->Name != name) continue;
                ++passed;
                EXPECT_LT(row->CarTrophies + row->CupTrophies, own) << name;
            }
    }
    EXPECT_GT(passed, 0) << "no cup had a rival whom the player has passed";
}

TEST_F(Cups, RivalsWhomThePlayerPassesJustBeforeANewDayAreStillNamed) {
    RivalsManager& rivals = RivalsManager::Instance();
    rivals.TakePassed();  // also notes which rivals are ahead of the player now
    PlayerData::Self->Progression.CareerTrophies = 1'000'000;
    TimeUtils::SaveServerTime(TimeUtils::GetNextResetServerTime() + 1);
    EXPECT_GT(rivals.TakePassed().size(), 0u);
    EXPECT_EQ(rivals.TakePassed().size(), 0u) << "each rival is named once";
}

TEST_F(Cups, OpponentsKeepTheirTrophiesInTheNextCup) {
    LearnToDrive();
    Manager->SetActiveCup("street");
    int metAgain = 0;
    for (int cup = 0; cup < 6; ++cup) {
        const CupRows oldCup = Manager->LineUp();  // Finish adds the race's trophies to these rows
        Finish(1);
        for (const auto& row : Manager->LineUp())
            for (const auto& known : oldCup) {
                if (known->UserID != row->UserID || row->UserID == PlayerData::Self->Profile.Id) continue;
                ++metAgain;
                EXPECT_EQ(row->CarTrophies, known->CarTrophies + known->CupTrophies) << row->Name;
            }
    }
    EXPECT_GT(metAgain, 0) << "no opponent came again";
}

TEST_F(Cups, RaceOnAChosenTrack) {
    Manager->SetActiveTrack("forest_4");
    EXPECT_EQ(Manager->ActiveRace->RaceInfo.TrackData.Id, "forest_4");
    EXPECT_EQ(Manager->ActiveRace->BaseData.RaceType, RaceType::Championship);
    EXPECT_EQ(Manager->ActiveRace->BaseData.Opponents.size(), 5u);
    // A track that this version of the game doesn't have is replaced by another.
    Manager->SetActiveTrack("8d1f6c52-3b0e-4c7a-9a41-5e2f7d90b6c3");
    EXPECT_TRUE(MasterCatalog::TrackExists(Manager->ActiveRace->RaceInfo.TrackData.Id));
}

TEST_F(Cups, ShowTheStandingsToComeWithoutChangingThem) {
    CupRows results{std::make_shared<CupCompetitorData>(*PlayerData::Self)};
    results.front()->TrophyGain = 30;
    EXPECT_EQ(Manager->ReturnProjectedCupStandings(results).front()->UserID, "guest");
    EXPECT_EQ(Manager->GetCupCompetitor("guest")->CupTrophies, 0);
}

}  // namespace
}  // namespace vexa
