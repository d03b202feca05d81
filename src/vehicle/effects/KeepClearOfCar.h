#pragma once

#include <initializer_list>

#include "core/UseEngine.h"
#include "gamedata/CarValues.h"

namespace vexa {

// Makes the smoke and dust of a car thin wherever they would hide the car itself. `body` is the car's object, and
// `values` tell how large the car is. The smoke and dust are the particles on the `effects` and on their children.
void KeepClearOfCar(const CarValues& values, Object& body, std::initializer_list<Object*> effects);

}  // namespace vexa
