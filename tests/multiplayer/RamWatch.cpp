#include "multiplayer/RamWatch.h"

#include <gtest/gtest.h>

using namespace vexa;

TEST(RamWatch, DrivingThroughAnotherCarIsFoulButOvertakingAndTouchingAreNot) {
    RamWatch watch;
    double now = 100;
    // The victim gets from one side of the suspect to the other, `ahead` metres in front of it.
    const auto swing = [&](float from, float to, float ahead) {
        for (int i = 0; i <= 10; ++i)
            watch.NotePlace(from + (to - from) * static_cast<float>(i) / 10, ahead, now += 0.05);
    };
    swing(3, 0.6f, 1);  // a hard touch
    swing(0.6f, 3, 1);
    swing(3, -3, 5);  // the suspect pulls out of the slipstream
    for (float ahead = 5; ahead > -5; ahead -= 0.5f) watch.NotePlace(-2, ahead, now += 0.05);
    swing(-3, 3, -5);  // the suspect has overtaken, and pulls in
    EXPECT_FALSE(watch.IsShunned(now));

    swing(3, -3, 1.5f);  // the suspect drives through the victim, and is shunned for 15 seconds
    EXPECT_TRUE(watch.IsShunned(now + 10));
    EXPECT_FALSE(watch.IsShunned(now + 20));
    // While the suspect is shunned, cars drive through it anyway. That isn't a second foul.
    swing(-3, 3, -1);
    swing(3, -3, 1);
    EXPECT_FALSE(watch.IsShunned(now + 20));
    now += 20;
    swing(-3, 3, -1);
    EXPECT_TRUE(watch.IsShunned(now + 300)) << "after the second foul, until the race ends";
}

TEST(RamWatch, LettingNobodyPastIsFoulToo) {
    constexpr float Step = 0.02f;
    RamWatch watch;
    double now = 100;
    // The victim is held up for a second each time, with pauses between.
    const auto holdUp = [&](int times) {
        for (int i = 0; i < times; ++i, now += 5)
            for (int step = 0; step < 50; ++step) watch.NoteLoss(Step, now += static_cast<double>(Step));
    };
    holdUp(5);
    EXPECT_FALSE(watch.IsShunned(now)) << "it happens in a close race";
    holdUp(2);
    EXPECT_TRUE(watch.IsShunned(now));
    now += 20;
    holdUp(5);
    EXPECT_FALSE(watch.IsShunned(now));
    holdUp(2);
    EXPECT_TRUE(watch.IsShunned(now + 300));
}
