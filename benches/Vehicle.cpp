#include "benches/Bench.h"
#include "engine/base/Application.h"
#include "engine/physics/Physics.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

// Six cars that chase each other round the test ground, close enough to touch.
static double MeasureStep() {
    constexpr int Cars = 6, Steps = 2000;
    Application::SetHeadless(true);
    World& world = World::Instance();
    Physics::Reset();
    Instantiate("vehicles/test-ground");
    std::vector<Drv_CarControllerV3*> cars;
    for (int i = 0; i < Cars; ++i) {
        Object& car = PlayableCarBuilder::BuildPlayerCar(MasterCatalog::GetCarAssetData("v_str#1")).Owner();
        car.Remove(*car.Get<Drv_KeyboardInputs>());
        car.SetPlace({-62.0f + 3 * static_cast<float>(i % 2), 1.2f, -60.0f + 5 * static_cast<float>(i / 2)}, {});
        cars.push_back(car.Get<Drv_CarControllerV3>());
    }
    const auto step = [&] {
        for (Drv_CarControllerV3* car : cars) {
            const Vector3 at = car->rigid().StepPosition();
            // Round the middle of the oval, clockwise.
            const Vector3 middle{0, 0, std::clamp(at.Z, -110.0f, 110.0f)};
            const Vector3 out = Normalized(Vector3{at.X - middle.X, 0, at.Z - middle.Z});
            const float off = Distance(Vector3{at.X, 0, at.Z}, middle) - 60;
            const Vector3 along = Vector3{out.Z, 0, -out.X} - out * (off * 0.08f);
            const Vector3 forward = car->rigid().StepRotation() * Vector3::Forward;
            car->Inputs().Add(1, 1, std::clamp(SignedAngle(forward, along, Vector3::Up) / 25, -1.0f, 1.0f), 0);
        }
        world.Frame(Time::FixedStep);
    };
    for (int i = 0; i < 60; ++i) step();
    for (Drv_CarControllerV3* car : cars) car->SetCanControl(true);
    for (int i = 0; i < 200; ++i) step();
    const double seconds = SecondsOf([&] {
        for (int i = 0; i < Steps; ++i) step();
    });
    world.Clear();
    return seconds / Steps * 1e6;
}

static Bench physicsStep("physics-step-us", "us", "<90", [] { return MedianOf(5, MeasureStep); });

}  // namespace vexa
