#include <array>

#include "core/values/Gval.h"
#include "debug/sandbox/StateSandbox.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/scene/Show.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

namespace {

// A piece of driving on the test ground, to look at: `--show drift/drover --picture drift.png --at 6`.
struct Ride {
    const char* Kind;
    Vector3 From;  // on the ground
    Vector3 CameraOffset;
    float SteerFrom, SteerUntil, Steer;  // from and until when he steers, in seconds; and how far: 1 is full right
    bool Boosts;
};
constexpr Ride Rides[] = {
    {"drive", {-60, 0, -105}, {2.6f, 1.7f, -5.6f}, 99, 99, 0, false},
    {"drift", {-60, 0, -105}, {0, 2.2f, -6}, 3.6f, 5.2f, 1, false},
    {"jump", {120, 0, -200}, {3.2f, 0.8f, -7}, 99, 99, 0, false},
    {"boost", {-60, 0, -105}, {0, 1.9f, -5.6f}, 99, 99, 0, true},
};

class RideDriver : public Component {
public:
    const Ride* Way = nullptr;
    const CarValues* Values = nullptr;

    void OnFixedStep() override {
        if (!_state) Begin();
        if (!_state) return;
        _passed += Time::Delta();
        Drv_CarControllerV3& car = *_state->GetPlayerCar()->drv();
        if (Way->Boosts && _passed < 3) car.Boost.SetNoS(car.Boost.MaxNos);
        const bool steers = _passed > Way->SteerFrom && _passed < Way->SteerUntil;
        car.Inputs().Add(1, Way->Boosts && _passed > 3 ? 5 : 1, steers ? Way->Steer : 0, 0);
    }

private:
    void Begin() {
        auto* state = World::Instance().FindFirst<StateSandbox>();
        if (!state || !state->GetPlayerCar()) return;
        const Vector3 ground{0, state->GetPlayerCar()->Owner().Position().Y, 0};
        state->ChangeCar(*Values, Way->From + ground, 0);
        Object& car = state->GetPlayerCar()->Owner();
        car.Remove(*car.Get<Drv_KeyboardInputs>());
        state->SetUIVisible(false);
        if (FollowCamera* camera = FollowCamera::Main()) camera->Offset = Way->CameraOffset;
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
            driver.Way = &ride;
            driver.Values = car;
        });
        return true;
    }
    return false;
}

template <std::size_t... I>
std::array<RegisterShow, sizeof...(I)> RegisterRides(std::index_sequence<I...>) {
    return {RegisterShow(Rides[I].Kind, [](std::string_view name) { return ShowRide(Rides[I], name); })...};
}
const auto registered = RegisterRides(std::make_index_sequence<std::size(Rides)>());

}  // namespace

}  // namespace vexa
