#pragma once

#include "gamedata/CarValues.h"
#include "gamedata/CardTypes.h"

namespace vexa {

// Turns the four attributes of a build into the factors by which it drives.
class CarValuesPartsHandling {
public:
    AttributeData Attributes;

    // The range of attributes over which a factor goes from its least to its greatest value.
    static int StatsMin();
    static int StatsMax();
    float GetSpeedValue() const;
    float GetAccelerationValue() const;
    float GetHandlingValue() const;
    // The top speed in km/h of a car of that model with this build.
    float GetTopSpeed(const CarValues& model) const;
    // The top speed of the model as it leaves the factory, without levels, parts or difficulty.
    static float GetUntunedTopSpeed(const CarValues& model);
    // Unlike the other factors, this one goes on changing for attributes outside the range.
    float GetBoostValue() const;
};

}  // namespace vexa
