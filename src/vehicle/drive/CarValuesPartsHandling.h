#pragma once

#include "gamedata/CarValues.h"
#include "gamedata/CardTypes.h"

namespace vexa {

// Turns the four attributes of a build into the factors by which it drives.
class CarValuesPartsHandling {
public:
    AttributeData Attributes;

    static int StatsMin();
    static int StatsMax();
    float GetSpeedValue() const;
    float GetAccelerationValue() const;
    float GetHandlingValue() const;
    // km/h, of a car of that model.
    float GetTopSpeed(const CarValues& model) const;
    // The top speed of the model as it leaves the factory, without levels, parts or difficulty.
    static float GetUntunedTopSpeed(const CarValues& model);
    // The only factor that goes on beyond the ends of its range.
    float GetBoostValue() const;
};

}  // namespace vexa
