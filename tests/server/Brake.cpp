#include "server/Brake.h"

#include <gtest/gtest.h>

TEST(Brake, LetsGoAgainWhenItsTimeIsOverOrTheClockWasSetBack) {
    server::Brake brake(1, 60);  // once a minute
    EXPECT_TRUE(brake.Take("ann", 1000));
    EXPECT_FALSE(brake.Take("ann", 1059));
    EXPECT_TRUE(brake.Take("ben", 1059));
    EXPECT_TRUE(brake.Take("ann", 1060));
    EXPECT_TRUE(brake.Take("ann", 500)) << "the clock was set back";
}
