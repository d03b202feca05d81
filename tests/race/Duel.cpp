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

}  // namespace
}  // namespace vexa
