#include "race/drivers/DriverNerve.h"

#include <gtest/gtest.h>

#include "race/drivers/AIStrategy.h"

namespace vexa {
namespace {

constexpr float Tick = 0.02f;
constexpr float OnTheWay = 60;  // seconds since the start: the car has gathered speed long ago

AIStrategy Driver() {
    AIStrategy driver;
    driver.PursuitPace = 1;
    driver.LeadPace = 0.8f;
    driver.BreatherPace = 0.7f;
    driver.Stamina = 10;
    driver.Breather = 4;
    return driver;
}

// Each of these lets a tick pass and returns the driver's pace: the share of his car's top speed that he drives.
float Chase(DriverNerve& nerve, const AIStrategy& driver) {
    return nerve.Update(driver, /*savesCar=*/false, /*fights=*/false, Tick);
}
float Fight(DriverNerve& nerve, const AIStrategy& driver) {
    return nerve.Update(driver, /*savesCar=*/false, /*fights=*/true, Tick);
}
float Lead(DriverNerve& nerve, const AIStrategy& driver) {
    return nerve.Update(driver, /*savesCar=*/true, /*fights=*/true, Tick);
}

TEST(DriverNerve, PushesInPursuitAndSavesTheCarInTheLead) {
    DriverNerve nerve;
    const AIStrategy driver = Driver();
    float pace = 0;
    for (float t = 0; t < 60; t += Tick) pace = Chase(nerve, driver);
    EXPECT_FLOAT_EQ(pace, 1) << "a driver mustn't get tired while he only chases";
    for (float t = 0; t < 5; t += Tick) pace = Lead(nerve, driver);
    EXPECT_FLOAT_EQ(pace, 0.8f);
}

TEST(DriverNerve, GathersSpeedAtTheStart) {
    // The pace after so many seconds, when the race had started `driven` seconds before them.
    const auto paceAfter = [](float seconds, float driven) {
        DriverNerve nerve(/*seed=*/1, /*startsGently=*/false, driven);
        float pace = 0;
        for (float t = 0; t < seconds; t += Tick) pace = Chase(nerve, Driver());
        return pace;
    };
    EXPECT_LT(paceAfter(1, 0), 0.4f);
    EXPECT_GT(paceAfter(8, 0), 0.9f);
    EXPECT_GT(paceAfter(1, OnTheWay), 0.95f) << "the car had its speed already";
}

TEST(DriverNerve, NeedsBreathersInAFightAndChangesHisPaceSmoothly) {
    DriverNerve nerve(/*seed=*/3, /*startsGently=*/false, OnTheWay);
    const AIStrategy driver = Driver();
    int breather = 0, fullPace = 0;  // ticks
    float before = Fight(nerve, driver);
    for (float t = 0; t < 300; t += Tick) {
        const float pace = Fight(nerve, driver);
        ASSERT_LE(std::abs(pace - before), 0.1f * Tick + 0.0001f) << "more than a tenth of the top speed in a second";
        breather += pace < 0.72f;
        fullPace += pace > 0.98f;
        before = pace;
    }
    EXPECT_GT(breather, 500);
    EXPECT_GT(fullPace, 2 * breather);
}

TEST(DriverNerve, HasBetterAndWorseRaces) {
    AIStrategy driver = Driver();
    driver.Form = 0.05f;
    float slowest = 2, fastest = 0;
    for (std::uint64_t seed = 1; seed <= 30; ++seed) {
        DriverNerve nerve(seed, /*startsGently=*/false, OnTheWay);
        float pace = 0;
        for (float t = 0; t < 5; t += Tick) pace = Chase(nerve, driver);
        slowest = std::min(slowest, pace);
        fastest = std::max(fastest, pace);
    }
    EXPECT_GE(slowest, 0.95f);
    EXPECT_LT(slowest, 0.97f);
    EXPECT_GT(fastest, 1.03f);
    EXPECT_LE(fastest, 1.05f);
}

// However quick the player is, the driver who fights with him has his own limits.
TEST(DriverNerve, InADuelUsesHisReserveAndNoMore) {
    AIStrategy driver = Driver();
    driver.Reserve = 0.05f;
    DriverNerve nerve(/*seed=*/1, /*startsGently=*/false, OnTheWay);
    float pace = 0;
    for (float t = 0; t < 10; t += Tick)
        pace = nerve.Update(driver, /*savesCar=*/false, /*fights=*/true, Tick, /*duelPace=*/1.3f);
    EXPECT_FLOAT_EQ(pace, 1.05f);
}

TEST(DriverNerve, StartsGentlyOnlyWhereAsked) {
    AIStrategy driver = Driver();
    driver.GentleStart = 6;
    driver.GentlePace = 0.7f;
    DriverNerve gentle(/*seed=*/1, /*startsGently=*/true), other(/*seed=*/1);
    float gentlePace = 0, otherPace = 0;
    const auto drive = [&](float seconds) {
        for (float t = 0; t < seconds; t += Tick) {
            gentlePace = Chase(gentle, driver);
            otherPace = Chase(other, driver);
        }
    };
    drive(5);
    EXPECT_FLOAT_EQ(gentlePace, 0.7f);
    EXPECT_GT(otherPace, 0.8f);
    drive(6);
    EXPECT_NEAR(gentlePace, 1, 0.03f);
}

// If all drivers needed their breathers at the same time, no place would change.
TEST(DriverNerve, DriversNeedBreathersAtDifferentTimes) {
    DriverNerve one(/*seed=*/1), other(/*seed=*/2);
    const AIStrategy driver = Driver();
    int apart = 0;  // ticks in which their paces differ
    for (float t = 0; t < 100; t += Tick) apart += std::abs(Fight(one, driver) - Fight(other, driver)) > 0.1f;
    EXPECT_GT(apart, 1000);
}

}  // namespace
}  // namespace vexa
