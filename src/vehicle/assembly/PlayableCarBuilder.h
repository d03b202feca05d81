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

    // Makes a car for the player. `carValues` is its model. If the player's active build is of this model, the car gets
    // the build's tuning and look. Otherwise it drives as the model's card says. Throws when PlayerCarSource is no
    // template of a car.
    static PlayerCar& BuildPlayerCar(const CarValues& carValues);
    // Makes a car from the template, for the player or anybody else. The caller still has to give it a model.
    static Object& MakeCar();
    // Each wheel looks for the ground with a ray, which passes through all objects on `layer`. This has to be the car's
    // own layer, or the wheels would take the car for the ground.
    static void ChangeWheelsControlIgnoreLayer(Object& car, int layer);
};

}  // namespace vexa
