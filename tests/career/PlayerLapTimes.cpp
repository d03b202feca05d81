/*
 * Feeds readings of the race clock to lap timers that have no car and checks what they derive from
 * them: durations, differences, best lap and total for a race of fixed length, and the verdict on
 * each hot lap.
 */
#include "career/PlayerLapTimes.h"

#include <gtest/gtest.h>

#include <limits>

using namespace vexa;

TEST(PlayerLapTimes, RecordsAsManyLapsAsTheRaceHas) {
    PlayerLapTimes laps(/*car=*/nullptr, /*lapCount=*/3);
    EXPECT_EQ(laps.BestLap(), std::numeric_limits<float>::max()) << "before the first lap";
    // These are clock readings, not durations: 78.5 - 40 gives the second lap its 38.5. The fourth
    // reading lies beyond the three laps and must change nothing, so the total stays at 118.
    for (const float end : {40.0f, 78.5f, 118.0f, 150.0f}) laps.AddLapTime(end);
    EXPECT_EQ(laps.LapDurations(), (std::vector<float>{40, 38.5f, 39.5f}));
    EXPECT_EQ(laps.LapDiffs(), (std::vector<float>{0, -1.5f, 1}));
    EXPECT_EQ(laps.BestLap(), 38.5f);
    EXPECT_EQ(laps.LastLap(), 39.5f);
    EXPECT_EQ(laps.TotalTime(), 118);
    EXPECT_TRUE(laps.LapsFinished());
}

TEST(PlayerLapTimes, HotLapsKeepTheBest) {
    PlayerLapTimes laps(nullptr, 1);
    laps.SetBestLap(62);
    // The second lap only equals the best: that is enough.
    const std::pair<float, bool> cases[] = {{61.5f, true}, {61.5f, true}, {63, false}};
    // UpdateLapTime takes the running clock, so the durations are summed up first: 61.5, 123, 186.
    float raceTime = 0;
    for (const auto& [duration, isBest] : cases) {
        raceTime += duration;
        EXPECT_EQ(laps.UpdateLapTime(raceTime), isBest);
    }
    EXPECT_EQ(laps.BestLap(), 61.5f);

    PlayerLapTimes slower(nullptr, 1);
    slower.SetBestLap(62);
    for (const float end : {64.0f, 127.0f, 192.0f}) EXPECT_FALSE(slower.UpdateLapTime(end));  // 64, 63 and 65 seconds
    EXPECT_EQ(slower.BestLap(), 62);
    EXPECT_EQ(slower.FastestHotLap(), 63);

    PlayerLapTimes slow(nullptr, 1);
    EXPECT_FALSE(slow.UpdateLapTime(200)) << "a lap of three minutes or more is no success, even if it is the best";
    EXPECT_EQ(slow.BestLap(), 200);
}
