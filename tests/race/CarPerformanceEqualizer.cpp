#include "race/rules/CarPerformanceEqualizer.h"

#include <gtest/gtest.h>

#include "gamedata/MasterCatalog.h"
#include "vehicle/assembly/TestDrive.h"

namespace vexa {
namespace {

TEST(CarPerformanceEqualizer, HelpsThoseBehindAfterTheStart) {
    TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Plain);
    Drv_CarControllerV3& car = drive.Car();
    const float speed = car.Engine.maxspeed, revolutions = car.Engine.maxEngineRPM;
    auto& baseData = *car.Owner().Get<CarBaseData>();
    baseData.CurrentPosition = 6;
    auto& equalizer = car.Owner().Add<CarPerformanceEqualizer>();
    equalizer.Initialize(car, baseData, /*startDelay=*/0.5f);
    const auto run = [](float seconds) {
        for (float t = 0; t < seconds; t += 0.02f) World::Instance().Frame(0.02f);
    };
    run(0.4f);
    EXPECT_EQ(car.Engine.maxspeed, speed) << "the start delay isn't over yet";
    run(0.2f);
    // Each place behind the first brings 2 % more speed, up to 10 %.
    EXPECT_NEAR(car.Engine.maxspeed, speed * 1.1f, 0.01f);
    EXPECT_NEAR(car.Engine.maxEngineRPM, revolutions * 1.1f, 0.1f);

    for (const auto& [place, factor] : {std::pair{0, 1.0f}, {1, 1.0f}, {3, 1.04f}, {9, 1.1f}}) {
        equalizer.UpdateCarPerformance(place);
        EXPECT_NEAR(car.Engine.maxspeed, speed * factor, 0.01f) << place;
    }
}

}  // namespace
}  // namespace vexa
