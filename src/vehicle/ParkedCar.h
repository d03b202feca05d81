#pragma once

#include "gamedata/CarValues.h"

namespace vexa {

// A car that only stands and looks good: painted, on its wheels, with soft shade below. Its origin is on the
// ground, its nose along z.
Object& ParkCar(const CarValues& values, Object* parent, bool ghost = false);

}  // namespace vexa
