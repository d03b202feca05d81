#pragma once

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
    // The only one that goes on beyond the ends of its range.
    float GetBoostValue() const;
};

}  // namespace vexa
