#include "benches/Bench.h"
#include "engine/base/Application.h"
#include "engine/physics/Physics.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

// How many microseconds a physics step takes with six cars. They chase each other round the test ground, close enough
// to touch.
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
            // The cars drive round an oval, clockwise. Its middle is a line from which the road is always 60 metres
            // away.
            const Vector3 middle{0, 0, std::clamp(at.Z, -110.0f, 110.0f)};
            const Vector3 outwards = Normalized(Vector3{at.X - middle.X, 0, at.Z - middle.Z});
            const float tooFarOut = Distance(Vector3{at.X, 0, at.Z}, middle) - 60;
            const Vector3 wanted = Vector3{outwards.Z, 0, -outwards.X} - outwards * (tooFarOut * 0.08f);
            const Vector3 forward = car->rigid().StepRotation() * Vector3::Forward;
            const float steering = std::clamp(SignedAngle(forward, wanted, Vector3::Up) / 25, -1.0f, 1.0f);
            car->Inputs().Add(/*gas=*/1, Drv_CarInputControls::BoostReleased, steering, /*brake=*/0);
        }
        world.Frame(Time::FixedStep);
    };
    for (int i = 0; i < 60; ++i) step();  // until the cars stand on their wheels
    for (Drv_CarControllerV3* car : cars) car->SetCanControl(true);
    for (int i = 0; i < 200; ++i) step();  // until they drive fast
    const double seconds = SecondsOf([&] {
        for (int i = 0; i < Steps; ++i) step();
    });
    world.Clear();
    return seconds / Steps * 1e6;
}

static Bench physicsStep("physics-step-us", "us", "<90", [] { return MedianOf(5, MeasureStep); });

}  // namespace vexa
