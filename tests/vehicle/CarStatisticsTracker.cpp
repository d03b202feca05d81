/*
 * Reports a drift, a jump and a boost to one car's tracker and checks that they reach the records
 * of its model, its league and the overall totals.
 */
#include "vehicle/assembly/CarStatisticsTracker.h"

#include "gamedata/MasterCatalog.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Tracker : public SignedIn {};

TEST_F(Tracker, DriftsJumpsAndBoostsCountForCarAndLeague) {
    auto& tracker = Object::Create("Car").Add<CarStatisticsTracker>();
    tracker.Initialize(&MasterCatalog::GetCarAssetData("v_ral#1"));  // a Cortege, which races in the rally league
    // Points lose their fraction, so 149.9 counts as 149 and 99.5 as 99, while the air time of 1.2
    // seconds keeps it.
    tracker.DriftEvent(149.9f);
    tracker.JumpEvent(99.5f, 1.2f);
    tracker.BoostEvent();
    const Statistics& stats = *StatsManager::Instance().Record();
    for (const CarStat& car : {stats.CortegeStats, stats.OverallCarStats}) {
        EXPECT_EQ(car.TotalDriftPoints, 149);
        EXPECT_EQ(car.TotalAirPoints, 99);
        EXPECT_EQ(car.TotalAirTime, 1.2f);
        EXPECT_EQ(car.TotalJumps, 1);
        EXPECT_EQ(car.BoostsUsed, 1);
    }
    EXPECT_EQ(stats.RallyLeagueStats.TotalDriftPoints, 149);
    EXPECT_EQ(stats.OverallLeagueStats.TotalJumps, 1);
}

}  // namespace
}  // namespace vexa
