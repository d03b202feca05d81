#include "race/drivers/Duel.h"

#include <gtest/gtest.h>

#include "race/drivers/AIStrategy.h"

namespace vexa {
namespace {

constexpr float Step = 0.02f;
constexpr float KmhToMs = 1 / 3.6f;

// A driver at 140 km/h and his rival, who starts level with him and would follow at `usual`: the share of the time that
// the rival is ahead.
float ShareAhead(float usual, bool sprints = false) {
    AIStrategy strategy;
    strategy.Patience = 3;
    Duel duel;
    float lead = 0, ahead = 0;
    constexpr float seconds = 300, speed = 140;
    for (float t = 0; t < seconds; t += Step) {
        const float wanted = duel.Update(strategy, {lead, speed, usual, lead < -5, sprints}, Step);
        lead += ((wanted > 0 ? wanted : usual) - speed) * KmhToMs * Step;
        ahead += lead > 0 ? Step : 0;
    }
    return ahead / seconds;
}

TEST(Duel, KeepsAQuickDriverCompanyWithoutBeatingHim) {
    EXPECT_GT(ShareAhead(133), 0.5f);
    EXPECT_LT(ShareAhead(133), 0.9f);
    EXPECT_FLOAT_EQ(ShareAhead(133, true), 0) << "the sprint belongs to the quicker one";
}

// Else he would come home as early as the player makes him.
TEST(Duel, HasOnlySoManyBoostsForARace) {
    AIStrategy strategy;
    strategy.Patience = 3;
    strategy.Boosts = 4;
    Duel duel;
    int boosts = 0;
    for (float t = 0; t < 2; t += Step) {
        duel.Update(strategy, {-50, 140, 133, true, false}, Step);
        boosts += duel.TakeBoost(strategy);
    }
    EXPECT_EQ(boosts, 0) << "he is still patient";
    for (float t = 0; t < 100; t += Step) {
        duel.Update(strategy, {-50, 140, 133, true, false}, Step);
        boosts += duel.TakeBoost(strategy);
    }
    EXPECT_EQ(boosts, 4);
}

}  // namespace
}  // namespace vexa
