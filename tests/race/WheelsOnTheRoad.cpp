#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "reports/RaceRun.h"

namespace vexa {

// In forest_3, cars push each other into the wall of a banked road. In desert_2, they slide as they land from a leap.
// Whatever happens, no car may lean with some wheels in the air.
TEST(WheelsOnTheRoad, NoCarLeansWhereCarsArePushedOrLand) {
    Application::SetHeadless(true);
    Time::DriveByHand(/*unixStart=*/1e9);
    for (const auto& [track, seed] : {std::pair("forest_3", 2), {"forest_3", 8}, {"desert_2", 4}, {"desert_2", 10}}) {
        RaceRunSettings settings;
        settings.Track = track;
        settings.Seed = seed;
        const RaceRunResult race = RunRace(settings);
        ASSERT_EQ(race.Cars.size(), 6u);
        for (const RaceRunCar& car : race.Cars)
            EXPECT_EQ(car.Leans, 0) << track << ", seed " << seed << ", " << car.Name;
    }
}

}  // namespace vexa
