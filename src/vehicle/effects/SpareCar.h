#pragma once

#include <initializer_list>

#include "core/UseEngine.h"
#include "gamedata/CarValues.h"

namespace vexa {

// Keeps a car in view behind its own smoke and dust: all that comes from these objects and their children.
void SpareCar(const CarValues& values, Object& body, std::initializer_list<Object*> effects);

}  // namespace vexa
