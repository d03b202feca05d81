#include "reports/MonthReport.h"

#include "app/Boot.h"
#include "backend/GameConfig.h"
#include "gamedata/MasterCatalog.h"

#include <gtest/gtest.h>

namespace vexa {

// `./play --month` prints these days.
TEST(Month, AlwaysHasANextGoal) {
    ConnectRooms();
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    const struct {
        CareerHabits Habits;
        int Days, Seed;
    } lives[] = {{Casual(), 45, 1}, {Casual(), 45, 2}, {Eager(), 10, 1}};
    for (const auto& [habits, days, seed] : lives) {
        SCOPED_TRACE(habits.Name);
        const std::vector<CareerDay> life = LiveThrough(habits, days, seed);
        int mostCoins = 0, passed = 0, passedLate = 0;  // rivals that the player has passed, and those after day 20
        for (std::size_t i = 0; i < life.size(); ++i) {
            const CareerDay& day = life[i];
            passed += day.Passed;
            if (day.Number > 20) passedLate += day.Passed;
            mostCoins = std::max(mostCoins, day.Coins);
            // A day is good when something was reached, or when two more average days lead to the next step of the
            // career.
            const bool isNextStepNear = day.ToNextStep <= 2 * day.Trophies / day.Number;
            if (day.HasPlayed) EXPECT_TRUE(day.Goals > 0 || isNextStepNear) << "nothing to reach on day " << day.Number;
            if (i >= 7)
                EXPECT_GT(day.Trophies, life[i - 7].Trophies) << "no trophies in the week before day " << day.Number;
        }
        EXPECT_LT(mostCoins, 25000) << "coins pile up";
        EXPECT_GE(life[6].Leagues, 2) << "the second league opens in the first week";
        EXPECT_GE(life.back().Leagues, 3);
        EXPECT_GE(life.back().Cars, 12);
        EXPECT_GT(passed, 10) << "rivals are there to be beaten";
        // In each stretch of the career, the player begins behind all rivals. Chance decides in which week he passes
        // them, so all weeks after day 20 count together.
        if (days > 20) EXPECT_GT(passedLate, 10) << "a player who plays little still passes rivals after weeks";
    }
}

}  // namespace vexa
