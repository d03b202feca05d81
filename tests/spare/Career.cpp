#include "career/CupManager.h"
#include "career/Leagues.h"
#include "career/RivalsManager.h"
#include "player/record/PlayerDataParser.h"
#include "protocol/GhostData.h"
#include "reports/GuestRace.h"
#include "reports/PaperRace.h"
#include "spare/career/CupHolder.h"
#include "spare/career/DummyOpponentGenerator.h"
#include "spare/career/LeagueCalculatorOld.h"
#include "spare/career/PlayerRankCalculator.h"
#include "spare/race/UnfinishedGhosts.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST(PlayerRankCalculator, RanksGrowWider) {
    struct Case {
        int Trophies, Rank, Tier;
    };
    // A rank spans 2500 trophies for ranks 0 to 3, 5000 for ranks 4 to 7, 10000 for ranks 8 to 13, and 30000 for all
    // higher ones. Each rank has five tiers.
    const Case cases[] = {{0, 0, 1},     {2499, 0, 5},  {2500, 1, 1},   {9999, 3, 5},
                          {10000, 4, 1}, {30000, 8, 1}, {90000, 14, 1}, {150000, 16, 1}};
    const PlayerRankCalculator calculator;
    for (const auto& [trophies, rank, tier] : cases) {
        EXPECT_EQ(calculator.GetPlayerRank(trophies), rank) << trophies;
        EXPECT_EQ(calculator.GetPlayerTier(trophies), tier) << trophies;
        EXPECT_EQ(calculator.GetPlayerTrueRank(trophies), rank * 5 + tier) << trophies;
    }
}

TEST(PlayerRankCalculator, ALeaguesRankHasItsLimits) {
    struct Case {
        int Trophies, Rank;
        float PreviousRankAt, NextRankAt;  // the trophies at which the ranks before and after `Rank` begin
    };
    constexpr float Never = 300000000;  // no player wins so many trophies
    // The ranks begin at 0, 400, 800, 1600 and 3200 trophies.
    const Case cases[] = {{-1, -1, 0, 0}, {0, 0, 0, 400}, {500, 1, 0, 800}, {3200, 4, 1600, Never}};
    for (const auto& [trophies, rank, previousRankAt, nextRankAt] : cases) {
        const LeagueRankInfo info = PlayerRankCalculator().GetLeagueRankInfo(trophies);
        EXPECT_EQ(info.rank, rank) << trophies;
        EXPECT_EQ(info.lastTrophyLimit, previousRankAt) << trophies;
        EXPECT_EQ(info.nextTrophyLimit, nextRankAt) << trophies;
    }
}

TEST_F(SignedIn, TiersAreCountedThroughAllLeagues) {
    using namespace LeagueCalculatorOld;
    EXPECT_EQ(CalculatePlayerTrueTier(/*leagueTier=*/1, /*league=*/1), 1);
    EXPECT_EQ(CalculatePlayerTrueTier(1, 1, /*return0Index=*/true), 0);
    EXPECT_EQ(CalculatePlayerTrueTier(/*leagueTier=*/3, /*league=*/7), MAX_TRUETIER)
        << "only one tier lies above the six leagues";
    GameConfig::LeagueCalculatorConfig.LeagueTierAmount = 3;
    GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites = {0, 300, 1000};
    std::vector<int> leagues, borders;
    for (int tier = 0; tier < 8; ++tier) {
        leagues.push_back(CalculateLeagueFromTrueTier(tier));
        borders.push_back(GetTrueLeagueTierBorder(tier));
    }
    EXPECT_EQ(leagues, (std::vector{0, 0, 0, 1, 1, 1, 2, 2}));
    // From 300 to 1000 trophies, each of the three tiers takes 233: a third of 700, rounded down.
    EXPECT_EQ(borders, (std::vector{100, 200, 300, 533, 766, 999, 1000, 1000}));
}

TEST(UnfinishedGhosts, TellTheDriverTheTrackAndHisTime) {
    GuestRace::SignIn();
    const auto car = std::make_shared<InventoryCarData>("v_str#3", 10);
    PlayerData::Self->Inventory.CarDatas = {car};
    ASSERT_TRUE(Leagues::Drive(car));
    // Without this, the first cup of a new player would begin.
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CONTROLS_COMPLETE);
    CupManager::Instance().Initialize("street");
    // On paper, a race has one lap. The winner needs a minute for it, and each further car a second more.
    constexpr int place = 2;  // from 0
    constexpr float seconds = 60 + place;
    const auto race = DriveOnPaper(place);
    const UnfinishedGhostDTO ghost = DescribeDrive(*race, GhostData::Pack({std::vector<DataPoint>(2)}));
    EXPECT_EQ(ghost.TrackId, race->RaceInfo.TrackData.Id);
    EXPECT_EQ(ghost.TotalTime, seconds);
    EXPECT_EQ(ghost.BestLap, seconds);
    EXPECT_EQ(ghost.PlayerData.PlayerId, "guest");
    EXPECT_EQ(GhostData::Parse(ghost.GhostData).Unpack().Points.size(), 2u);
    World::Instance().Clear();
    PlayerData::Self.reset();
}

TEST_F(SignedIn, CupsOpenWithTheRank) {
    Player->Progression.Rank = 1;
    GameConfig::Cups.Cups.clear();
    std::vector<CupConfigDTO>& cups = GameConfig::Cups.Cups["street"];
    for (const int rank : {-1, 0, 1, 2}) cups.emplace_back().RankRequirement = rank;
    EXPECT_EQ(GetLeagueCupsAmount("street"), 4);
    EXPECT_EQ(GetUnlockedLeagueCupsAmount("street"), 3);
    EXPECT_EQ(GetUnlockedLeagueCupsAmount("rally"), 0);
}

TEST_F(SignedIn, ThreeRivalsAreDrawnFromManyAndNeverThePlayer) {
    // Rivals are made for the player's place on the career track.
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    Player->Profile.Id = "me";
    RivalsManager::Instance().FetchRivals();
    std::set<std::string> met;
    for (int i = 0; i < 50; ++i) {
        const auto rivals = GetLocalAIOpponents();
        ASSERT_EQ(rivals.size(), 3u);
        for (const PlayerItemData& rival : rivals) met.insert(rival.Id);
    }
    EXPECT_FALSE(met.contains("me"));
    EXPECT_GT(met.size(), 10u);

    // The rivals stay the same until ForgetRivals.
    const auto idsAndTrophies = [](const std::vector<PlayerItemData>& rivals) {
        std::vector<std::pair<std::string, int>> rows;
        for (const PlayerItemData& rival : rivals) rows.emplace_back(rival.Id, rival.Trophies);
        return rows;
    };
    const auto before = idsAndTrophies(RivalsManager::Instance().Standings());
    EXPECT_EQ(idsAndTrophies(RivalsManager::Instance().Standings()), before);
    ForgetRivals();
    EXPECT_NE(idsAndTrophies(RivalsManager::Instance().Standings()), before);
}

TEST_F(SignedIn, EachRivalFromTheCatalogHasANameOfHisOwnAndACar) {
    const RivalDTO rivals = DummyOpponentGenerator::GenerateDummyRivals(6);
    std::set<std::string> names;
    for (const auto& driver : PlayerDataParser().ParseOpponentDataList(rivals.NewRivals)) {
        names.insert(driver->Profile.Name);
        EXPECT_TRUE(driver->PlayerBuilds.ActiveBuild()->Car);
    }
    EXPECT_EQ(names.size(), 6u);
}

}  // namespace
}  // namespace vexa
