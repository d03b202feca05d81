/*
 * Runs whole races without a window and checks their results: places against times, the same
 * outcome for the same seed, and how far cars lean. Run fixes six cars and two laps, so the tests
 * differ in track and seed alone. The clock is driven by hand, which keeps real time out of the
 * outcome.
 */
#include "reports/RaceRun.h"

#include <gtest/gtest.h>

#include <numeric>

#include "engine/base/Application.h"

using namespace vexa;

struct RaceRunTest : testing::Test {
    void SetUp() override {
        Application::SetHeadless(true);
        Time::DriveByHand(/*unixStart=*/1e9);
    }
    static RaceRunResult Run(const char* track, int seed) {
        RaceRunSettings settings;
        settings.Track = track;
        settings.Cars = 6;
        settings.Laps = 2;
        settings.Seed = seed;
        return RunRace(settings);
    }
};

TEST_F(RaceRunTest, EveryCarFinishesInTheOrderOfItsTimes) {
    for (const char* track : {"desert_1", "forest_4"}) {
        const RaceRunResult result = Run(track, 3);
        ASSERT_EQ(result.Cars.size(), 6u);
        constexpr float tolerance = 0.021f;  // a little more than the 20 ms to which times are measured
        float before = 0;
        for (std::size_t i = 0; i < result.Cars.size(); ++i) {
            const RaceRunCar& car = result.Cars[i];
            EXPECT_EQ(car.Place, static_cast<int>(i) + 1);
            ASSERT_EQ(car.Laps.size(), 2u) << car.Name;
            EXPECT_LE(car.Kills, 2) << car.Name << " was put back onto the road too often";
            const float total = std::accumulate(car.Laps.begin(), car.Laps.end(), 0.0f);
            // Cars are listed by place, so totals may not fall along the list, except by the
            // tolerance for two cars that finish almost together.
            EXPECT_GE(total, before - tolerance) << car.Name;
            before = total;
        }
    }
}

TEST_F(RaceRunTest, ASeedGivesTheSameRaceAgainAlsoAfterOtherRaces) {
    const RaceRunResult first = Run("desert_2", 5);
    // A different race in between would change the second result if anything of it were carried
    // over.
    Run("forest_1", 9);
    const RaceRunResult again = Run("desert_2", 5);
    EXPECT_EQ(ToJson(first.Cars), ToJson(again.Cars));
    EXPECT_NE(ToJson(first.Cars), ToJson(Run("desert_2", 6).Cars));
}

// Cars push each other in the first bends. A bank leans by 14 degrees itself, and a car on it may lean by 30 more.
TEST_F(RaceRunTest, NobodyTipsOver) {
    // 44 is the bank's 14 degrees plus the car's 30.
    for (const char* track : {"desert_3", "forest_3", "forest_5"})
        for (const RaceRunCar& car : Run(track, 3).Cars) EXPECT_LT(car.GreatestLean, 44) << track << " " << car.Name;
}

TEST_F(RaceRunTest, AnUnknownTrackIsAProblemNotACrash) { EXPECT_FALSE(Run("../secret", 1).Problem.empty()); }
