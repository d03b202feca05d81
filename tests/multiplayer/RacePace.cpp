#include "multiplayer/RacePace.h"

#include <gtest/gtest.h>

using namespace vexa;

// A car's pace is its speed along the road, smoothed over 1.5 seconds. The car races while its pace is above 15 metres
// a second. The pace begins at 70, so that a car also counts as racing while it gets under way.

// A straight road of two kilometres, and a car on it.
struct RaceRoad : testing::Test {
    RaceRoad() {
        for (int knot = 0; knot <= 20; ++knot) {
            const float z = 100 * static_cast<float>(knot);
            Road.Add({0, 0, z}, {0, 0, z - 33}, {0, 0, z + 33});
        }
        Road.ComputeLength();
    }
    void Drive(float speed, float seconds) {
        for (int step = 0; step < static_cast<int>(seconds * 50); ++step) {
            At += speed * 0.02f;
            Pace.Follow({3, 0, At}, Now += 0.02, &Road);
        }
    }
    Spline Road;
    RacePace Pace;
    float At = 0;
    double Now = 100;
};

TEST_F(RaceRoad, ACarRacesFromItsStartOn) {
    for (int second = 0; second < 4; ++second) {  // from the grid on
        Drive(4.0f + 9 * static_cast<float>(second), 1);
        EXPECT_TRUE(Pace.IsRacing()) << second;
    }
    Drive(25, 5);
    EXPECT_TRUE(Pace.IsRacing());
    // A car whose game hung when the lights turned green starts later, and also counts as racing.
    Pace = {};
    Drive(0, 1);
    for (int tenth = 0; tenth < 40; ++tenth) {
        Drive(0.9f * static_cast<float>(tenth), 0.1f);
        EXPECT_TRUE(Pace.IsRacing()) << tenth;
    }
}

TEST_F(RaceRoad, ACarThatIsHitStillRacesButHardlyOneThatWaitsAndLeapsAhead) {
    // Each change of speed in this test is so sudden that it counts as a hit, which takes 40 % off the pace.
    Drive(35, 3);
    Drive(15, 0.4f);
    EXPECT_TRUE(Pace.IsRacing());
    Drive(35, 1);
    EXPECT_TRUE(Pace.IsRacing());
    int tenths = 0, racing = 0;  // of a second
    for (int leap = 0; leap < 10; ++leap)
        for (const float speed : {0.0f, 70.0f})
            for (int tenth = 0; tenth < 6; ++tenth) {
                Drive(speed, 0.1f);
                ++tenths;
                racing += Pace.IsRacing() ? 1 : 0;
            }
    EXPECT_LT(racing, tenths / 2) << "a leap counts only for moments";
}

TEST_F(RaceRoad, ACarDoesntRaceWhileItStandsCrawlsDrivesTheWrongWayOrWasPutElsewhere) {
    for (const float speed : {0.0f, 12.0f, -30.0f}) {
        Pace = {};
        At = 800;
        Drive(30, 3);
        Drive(speed, 3);
        EXPECT_FALSE(Pace.IsRacing()) << speed;
        Drive(30, 3);
        EXPECT_TRUE(Pace.IsRacing());
    }
    At += 50;  // the car was put elsewhere: its pace falls to 0
    Drive(30, 0.4f);
    EXPECT_FALSE(Pace.IsRacing());
}
