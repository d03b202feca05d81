#pragma once

#include "gamedata/CarValues.h"
#include "vehicle/body/CarUse.h"
#include "vehicle/drive/WheelController.h"

namespace vexa {

// The visible parts of a car model. A body stands with its origin on the ground, in the middle between the
// wheels, nose along z. It brings the colliders of the car, a CarExhaustSpot and a DriverLoader.
//
// The car's design shapes these parts, unless the car names templates of its own.
class CarModels {
public:
    // With `isGhost`, takes the template that the car names for its ghosts, if it names one. `use` decides where the
    // driver sits.
    static Object& MakeBody(const CarValues& values, Object& parent, bool isGhost = false, CarUse use = CarUse::Races);
    static constexpr int FirstCar = 0;  // the first place in the list of cars in a race
    // The text on the number plate. `car` is the car's place in the list of cars in the race, or on the grid of an
    // online race. The first car shows the number of its model. Each other car gets a number that no other car in the
    // race has.
    static std::string NumberOf(const CarValues& values, int car);
    static void SetNumber(Object& body, const CarValues& values, int car);
    // Makes a wheel around its hub; the outer side looks away from the car.
    static Object& MakeWheel(const CarValues& values, WheelPlace place, Object& parent);
    static Vector3 WheelPosition(const CarValues& values, WheelPlace place);
    // How far the car's own origin lies above that of its body, and so above the ground, when the car stands still.
    static float RideHeight(const CarValues& values);
};

}  // namespace vexa
