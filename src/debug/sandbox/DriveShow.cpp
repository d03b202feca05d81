#include "core/values/Gval.h"
#include "debug/sandbox/StateSandbox.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/scene/Show.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

namespace {

// A short ride on the test ground, to look at a car while it drives. `--show drift/drover --picture drift.png --at 6`
// photographs the car "drover" as it drifts.
struct Ride {
    const char* Kind;
    Vector3 From;  // where the ride begins; RideDriver adds the height
    Vector3 CameraOffset;
    bool Boosts = false;
    float SteerFrom = 0, SteerUntil = 0;  // seconds between which the driver steers to the right
};
constexpr Ride Rides[] = {
    {.Kind = "drive", .From = {-60, 0, -105}, .CameraOffset = {2.6f, 1.7f, -5.6f}},
    {.Kind = "drift", .From = {-60, 0, -105}, .CameraOffset = {0, 2.2f, -6}, .SteerFrom = 3.6f, .SteerUntil = 5.2f},
    {.Kind = "jump", .From = {120, 0, -200}, .CameraOffset = {3.2f, 0.8f, -7}},
    {.Kind = "boost", .From = {-60, 0, -105}, .CameraOffset = {0, 1.9f, -5.6f}, .Boosts = true},
};
constexpr float RunUp = 3;  // seconds, before a boost

class RideDriver : public Component {
public:
    const Ride* Shown = nullptr;
    const CarValues* Values = nullptr;

    void OnFixedStep() override {
        if (!_state) BeginOnceReady();
        if (!_state) return;
        _passed += Time::Delta();
        Drv_CarControllerV3& car = *_state->GetPlayerCar()->drv();
        if (Shown->Boosts && _passed < RunUp) car.Boost.SetNoS(car.Boost.MaxNos);
        const bool boosts = Shown->Boosts && _passed > RunUp;
        const bool steers = _passed > Shown->SteerFrom && _passed < Shown->SteerUntil;
        const float gas = 1, steer = steers ? 1.0f : 0, brake = 0;
        car.Inputs().Add(gas, boosts ? Drv_CarInputControls::BoostPressed : Drv_CarInputControls::BoostReleased, steer,
                         brake);
    }

private:
    // Waits until the scene has made the player's car.
    void BeginOnceReady() {
        auto* state = World::Instance().FindFirst<StateSandbox>();
        if (!state || !state->GetPlayerCar()) return;
        // The ride begins at the height at which the scene has placed its own car.
        const Vector3 height{0, state->GetPlayerCar()->Owner().Position().Y, 0};
        constexpr float Heading = 0;
        state->ChangeCar(*Values, Shown->From + height, Heading);
        Object& car = state->GetPlayerCar()->Owner();
        car.Remove(*car.Get<Drv_KeyboardInputs>());
        state->SetUIVisible(false);
        if (FollowCamera* camera = FollowCamera::Main()) camera->Offset = Shown->CameraOffset;
        _state = state;
    }

    Ref<StateSandbox> _state;
    float _passed = 0;
};

bool ShowRide(const Ride& ride, std::string_view name) {
    for (const CarValues* car : MasterCatalog::AllCars()) {
        if (car->File != name) continue;
        World::Instance().LoadScene(std::string(Gval::SandboxSceneName), [&ride, car] {
            RideDriver& driver = Object::Create("Driver").Add<RideDriver>();
            driver.Shown = &ride;
            driver.Values = car;
        });
        return true;
    }
    return false;
}

const bool registered = [] {
    for (const Ride& ride : Rides)
        RegisterShow(ride.Kind, [&ride](std::string_view name) { return ShowRide(ride, name); });
    return true;
}();

}  // namespace

}  // namespace vexa
