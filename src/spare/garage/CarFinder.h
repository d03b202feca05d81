#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

struct CarValues;

// Finds the first car of a body; the first of all where none has it.
struct CarFinder {
    static const CarValues& FindCar(BaseCar paramBase);
    static const CarValues& FindCar(int paramIndex) { return FindCar(static_cast<BaseCar>(paramIndex)); }
};

}  // namespace vexa
