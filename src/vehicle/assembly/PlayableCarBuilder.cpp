/*
 * Instantiates the car template, checks its parts and sets it up for the player. BuildPlayerCar
 * sets the controller's roles and the wheels' layer first, and the model's values after that. This
 * order counts: CarValueControl::IsPlayer reads the controller's flag, so the flag has to be right
 * before ChangeCarValues runs.
 */
#include "vehicle/assembly/PlayableCarBuilder.h"

#include <stdexcept>

#include "core/ports/RaceEvents.h"
#include "player/record/PlayerData.h"
#include "vehicle/assembly/CarStatisticsTracker.h"

namespace vexa {

Object& PlayableCarBuilder::MakeCar() {
    Object* car = PlayerCarSource.empty() ? nullptr : Instantiate(PlayerCarSource);
    if (!car) throw std::runtime_error("PlayerCarSource is null in PlayableCarBuilder");
    // BuildPlayerCar uses these three components without a null check, so a template that lacks
    // one must not get past here. The useless object is destroyed before the throw, or it would
    // stay in the world.
    if (car->Get<Drv_CarControllerV3>() && car->Get<CarValueControl>() && car->Get<PlayerCar>()) return *car;
    car->Destroy();
    throw std::runtime_error(PlayerCarSource + " is no car: it lacks a controller, its values or its PlayerCar");
}

PlayerCar& PlayableCarBuilder::BuildPlayerCar(const CarValues& carValues) {
    Object& car = MakeCar();
    auto* controller = car.Get<Drv_CarControllerV3>();
    controller->SetAIController(false);
    controller->IsPlayer = controller->IsLocal = true;
    // The wheels look for the ground with rays. These rays must not hit the car itself.
    ChangeWheelsControlIgnoreLayer(car, car.Layer());
    CarValueControl& control = *car.Get<CarValueControl>();
    if (PlayerData::Self) control.DriversAvatar = PlayerData::Self->Profile.Avatar;
    const auto build = PlayerData::Self ? PlayerData::Self->PlayerBuilds.ActiveBuild() : nullptr;
    // The models are compared by Id. Without a build, or with a build that has no car, the model's
    // card counts.
    const bool isHisOwn = build && build->Car && build->Car->Id == carValues.Id;
    if (isHisOwn) {
        // While a car's challenge runs, the car is stronger.
        control.ChangeCarValues(carValues, *build, Ask<RaceEvents>().AttributeFactor(carValues.Id));
    } else {
        // Any other car drives as its card says.
        const AttributeData onCard{carValues.Speed, carValues.Acceleration, carValues.Handling, carValues.Boost};
        control.ChangeCarValues(carValues, CarLook(), onCard);
    }
    if (PlayerData::Self) car.GetOrAdd<CarStatisticsTracker>().Initialize(&carValues);
    return *car.Get<PlayerCar>();
}

void PlayableCarBuilder::ChangeWheelsControlIgnoreLayer(Object& car, int layer) {
    for (WheelController* wheel : car.GetAllInChildren<WheelController>(InactiveToo)) wheel->scanIgnoreLayer = layer;
}

}  // namespace vexa
