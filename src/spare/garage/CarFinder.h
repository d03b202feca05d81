#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

struct CarValues;

// Finds the first car with that body; the first car of all when none has it.
struct CarFinder {
    static const CarValues& FindCar(BaseCar paramBase);
    static const CarValues& FindCar(int paramIndex) { return FindCar(static_cast<BaseCar>(paramIndex)); }
};

}  // namespace vexa
