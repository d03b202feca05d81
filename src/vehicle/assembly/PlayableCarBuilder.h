#pragma once

#include <functional>

#include "vehicle/assembly/CarValueControl.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Makes race cars from the one car template. Other roles start from the same car and take away and add; their
// rooms do that.
class PlayableCarBuilder {
public:
    static inline std::string PlayerCarSource = "vehicles/player-car";

    // The player's car with his active build. Throws without a template.
    static PlayerCar& BuildPlayerCar(const CarValues& carValues);
    // The template's car, before any role: it holds no values yet.
    static Object& MakeCar();
    // What each wheel's rays leave out: the car itself.
    static void ChangeWheelsControlIgnoreLayer(Object& car, int layer);
};

}  // namespace vexa
