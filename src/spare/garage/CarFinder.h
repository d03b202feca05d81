#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

struct CarValues;

// Finds the first car with the given body. When there is none, returns the first car of all.
struct CarFinder {
    static const CarValues& FindCar(BaseCar body);
    static const CarValues& FindCar(int paramIndex) { return FindCar(static_cast<BaseCar>(paramIndex)); }
};

}  // namespace vexa
