#include <gtest/gtest.h>

#include "backend/GameConfig.h"
#include "engine/base/Application.h"
#include "reports/QuickestLap.h"
#include "server/Roads.h"
#include "track/records/LoadTrack.h"

using namespace vexa;

// Laps and races in the strongest car, fully tuned, are believed on every track.
TEST(QuickestLaps, AreBelievedByTheServers) {
    Application::SetHeadless(true);
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    const server::Roads& roads = server::Roads::Shared();
    const CarValues& car = QuickestLap::CarFor("desert_1");  // the quickest there counts as the strongest everywhere
    constexpr double TooQuick = 0.85;  // no car can drive a lap in this share of its quickest time
    for (const std::string& track : ShippedTracks()) {
        SCOPED_TRACE(track);
        const QuickestLap lap = QuickestLap::Of(car, track);
        ASSERT_GT(lap.Seconds, 0);
        const auto seconds = static_cast<double>(lap.Seconds);
        EXPECT_TRUE(roads.CanBeLap(track, lap.Points, seconds)) << lap.Seconds;
        const int laps = roads.LapsOf(track);
        server::Roads::Drive race;
        for (int i = 0; i < laps; ++i)
            for (const DataPoint& point : lap.Points)
                roads.Follow(track, race, point.Position(), i * seconds + static_cast<double>(point.TimeStamp));
        constexpr double StandingStart = 2.4;  // seconds that a race loses because the cars begin at rest
        EXPECT_TRUE(roads.CanBeRace(track, laps, laps * seconds + StandingStart, race.Passed));
        EXPECT_FALSE(roads.CanBeRace(track, laps, laps * seconds * TooQuick + StandingStart, race.Passed))
            << "The servers know an older, quicker lap. ./play --ghosts " << track << " measures it anew.";
    }
}
