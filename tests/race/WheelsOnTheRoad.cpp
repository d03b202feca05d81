#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "reports/RaceRun.h"

namespace vexa {

// Bends where a field pushes itself into the wall of a banked road, and one where cars slide as they land from a leap.
TEST(WheelsOnTheRoad, NobodyLeansWhereCarsArePushedOrLand) {
    Application::SetHeadless(true);
    Time::DriveByHand(1e9);
    for (const auto& [track, seed] : {std::pair("forest_3", 2), {"forest_3", 8}, {"desert_2", 4}, {"desert_2", 10}}) {
        RaceRunSettings settings;
        settings.Track = track;
        settings.Seed = seed;
        const RaceRunResult race = RunRace(settings);
        ASSERT_EQ(race.Cars.size(), 6u);
        for (const RaceRunCar& car : race.Cars) EXPECT_EQ(car.Leans, 0) << track << " " << seed << " " << car.Name;
    }
}

}  // namespace vexa
