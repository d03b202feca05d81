#include "race/drivers/DriverNerve.h"

#include <gtest/gtest.h>

#include "race/drivers/AIStrategy.h"

namespace vexa {
namespace {

constexpr float Tick = 0.02f;
constexpr float OnTheWay = 60;  // seconds since the start

AIStrategy Driver() {
    AIStrategy driver;
    driver.PursuitPace = 1;
    driver.LeadPace = 0.8f;
    driver.BreatherPace = 0.7f;
    driver.Stamina = 10;
    driver.Breather = 4;
    return driver;
}

TEST(DriverNerve, PushesInPursuitAndSavesTheCarInTheLead) {
    DriverNerve nerve;
    const AIStrategy driver = Driver();
    float pace = 0;
    for (float t = 0; t < 60; t += Tick) pace = nerve.Update(driver, false, false, Tick);
    EXPECT_FLOAT_EQ(pace, 1);  // chasing alone tires nobody
    for (float t = 0; t < 5; t += Tick) pace = nerve.Update(driver, true, true, Tick);
    EXPECT_FLOAT_EQ(pace, 0.8f);
}

TEST(DriverNerve, PullsOffLikeAnybodyElse) {
    const auto paceAfter = [](float seconds, float driven) {
        DriverNerve nerve(1, false, driven);
        float pace = 0;
        for (float t = 0; t < seconds; t += Tick) pace = nerve.Update(Driver(), false, false, Tick);
        return pace;
    };
    EXPECT_LT(paceAfter(1, 0), 0.4f);
    EXPECT_GT(paceAfter(8, 0), 0.9f);
    EXPECT_GT(paceAfter(1, OnTheWay), 0.95f) << "a car on its way";
}

TEST(DriverNerve, NeedsBreathersInAFightAndNeverJumps) {
    DriverNerve nerve(3, false, OnTheWay);
    const AIStrategy driver = Driver();
    int weak = 0, strong = 0;
    float before = nerve.Update(driver, false, true, Tick);
    for (float t = 0; t < 300; t += Tick) {
        const float pace = nerve.Update(driver, false, true, Tick);
        ASSERT_LE(std::abs(pace - before), 0.0021f);
        weak += pace < 0.72f;
        strong += pace > 0.98f;
        before = pace;
    }
    EXPECT_GT(weak, 500);
    EXPECT_GT(strong, 2 * weak);
}

TEST(DriverNerve, HasBetterAndWorseRaces) {
    AIStrategy driver = Driver();
    driver.Form = 0.05f;
    float slowest = 2, fastest = 0;
    for (std::uint64_t seed = 1; seed <= 30; ++seed) {
        DriverNerve nerve(seed, false, OnTheWay);
        float pace = 0;
        for (float t = 0; t < 5; t += Tick) pace = nerve.Update(driver, false, false, Tick);
        slowest = std::min(slowest, pace);
        fastest = std::max(fastest, pace);
    }
    EXPECT_GE(slowest, 0.95f);
    EXPECT_LT(slowest, 0.97f);
    EXPECT_GT(fastest, 1.03f);
    EXPECT_LE(fastest, 1.05f);
}

// However quick the player is, the driver who fights with him has his own limits.
TEST(DriverNerve, ADuelBringsOutHisReserveAndNoMore) {
    AIStrategy driver = Driver();
    driver.Reserve = 0.05f;
    DriverNerve nerve(1, false, OnTheWay);
    float pace = 0;
    for (float t = 0; t < 10; t += Tick) pace = nerve.Update(driver, false, true, Tick, 1.3f);
    EXPECT_FLOAT_EQ(pace, 1.05f);
}

TEST(DriverNerve, StartsGentlyOnlyWhereAsked) {
    AIStrategy driver = Driver();
    driver.GentleStart = 6;
    driver.GentlePace = 0.7f;
    DriverNerve gentle(1, true), other(1);
    float gentlePace = 0, otherPace = 0;
    const auto drive = [&](float seconds) {
        for (float t = 0; t < seconds; t += Tick) {
            gentlePace = gentle.Update(driver, false, false, Tick);
            otherPace = other.Update(driver, false, false, Tick);
        }
    };
    drive(5);
    EXPECT_FLOAT_EQ(gentlePace, 0.7f);
    EXPECT_GT(otherPace, 0.8f);
    drive(6);
    EXPECT_NEAR(gentlePace, 1, 0.03f);
}

// Equal drivers would ease and push at the same time, and no place would change.
TEST(DriverNerve, DriversAreOutOfStep) {
    DriverNerve one(1), other(2);
    const AIStrategy driver = Driver();
    int apart = 0;
    for (float t = 0; t < 100; t += Tick)
        apart += std::abs(one.Update(driver, false, true, Tick) - other.Update(driver, false, true, Tick)) > 0.1f;
    EXPECT_GT(apart, 1000);
}

}  // namespace
}  // namespace vexa
