#pragma once

#include <functional>

#include "vehicle/assembly/CarValueControl.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Makes race cars from the one car template. Opponents and other roles start from the same car; the code of their own
// folders adds and removes what they need.
class PlayableCarBuilder {
public:
    static inline std::string PlayerCarSource = "vehicles/player-car";

    // A car of that model for the player: with his active build if that is for this model, else as the model's card
    // says. Throws without a template.
    static PlayerCar& BuildPlayerCar(const CarValues& carValues);
    // The template's car, before any role: it holds no values yet.
    static Object& MakeCar();
    // Sets the layer that the wheels' rays leave out: that of the car itself.
    static void ChangeWheelsControlIgnoreLayer(Object& car, int layer);
};

}  // namespace vexa
