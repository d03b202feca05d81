#include "race/drivers/Duel.h"

#include <gtest/gtest.h>

#include "race/drivers/AIStrategy.h"

namespace vexa {
namespace {

constexpr float Step = 0.02f;
constexpr float KmhToMs = 1 / 3.6f;

constexpr float RivalSpeed = 140, UsualSpeed = 133;  // km/h; the driver is a little slower than his rival

// The driver and his rival start side by side. Returns the share of five minutes for which the driver is ahead.
float ShareAhead(bool isRaceNearlyOver) {
    AIStrategy strategy;
    strategy.Patience = 3;  // seconds
    Duel duel;
    float lead = 0;  // metres that the driver is ahead
    float secondsAhead = 0;
    constexpr float Seconds = 300;
    for (float t = 0; t < Seconds; t += Step) {
        const bool isRivalAlone = lead < -5;  // more than 5 metres ahead of the driver
        const float wanted = duel.Update(strategy,
                                         {.Lead = lead,
                                          .RivalSpeed = RivalSpeed,
                                          .UsualSpeed = UsualSpeed,
                                          .RivalLeadsAlone = isRivalAlone,
                                          .IsRaceNearlyOver = isRaceNearlyOver},
                                         Step);
        const float speed = wanted > 0 ? wanted : UsualSpeed;  // `wanted` is 0 while the two don't fight
        lead += (speed - RivalSpeed) * KmhToMs * Step;
        secondsAhead += lead > 0 ? Step : 0;
    }
    return secondsAhead / Seconds;
}

TEST(Duel, KeepsAQuickRivalCompanyWithoutBeatingHim) {
    // The two take turns: the driver leads for about 20 seconds, then his rival for about 8. That is a share of 0.7.
    EXPECT_GT(ShareAhead(/*isRaceNearlyOver=*/false), 0.5f);
    EXPECT_LT(ShareAhead(/*isRaceNearlyOver=*/false), 0.9f);
    EXPECT_FLOAT_EQ(ShareAhead(/*isRaceNearlyOver=*/true), 0) << "near the end of the race, the driver mustn't attack";
}

// With boosts without end, the driver would finish as early as his rival, however quick the rival is.
TEST(Duel, HasOnlySoManyBoostsForARace) {
    AIStrategy strategy;
    strategy.Patience = 3;  // seconds
    strategy.Boosts = 4;
    Duel duel;
    int boosts = 0;
    // For so many seconds, the rival leads alone, 50 metres ahead.
    const auto follow = [&](float seconds) {
        for (float t = 0; t < seconds; t += Step) {
            duel.Update(strategy,
                        {.Lead = -50, .RivalSpeed = RivalSpeed, .UsualSpeed = UsualSpeed, .RivalLeadsAlone = true},
                        Step);
            boosts += duel.TakeBoost(strategy);
        }
    };
    follow(2);
    EXPECT_EQ(boosts, 0) << "the driver has attacked before his patience has ended";
    follow(100);
    EXPECT_EQ(boosts, 4);
}

}  // namespace
}  // namespace vexa
