#pragma once

#include <initializer_list>

#include "core/UseEngine.h"
#include "gamedata/CarValues.h"

namespace vexa {

// Keeps the smoke and dust of these objects and their children from hiding their own car.
void KeepClearOfCar(const CarValues& values, Object& body, std::initializer_list<Object*> effects);

}  // namespace vexa
