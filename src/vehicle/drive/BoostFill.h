#pragma once

#include "gamedata/CardTypes.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// How the cars of a class fill their boost: with time, or only by drifting.
struct BoostFill {
    CarClass Class = CarClass::Compact;
    NosType Type = NosType::Kers;  // DriftNoS fills by drifting, the others with time
    float Speed = 1;               // factor on how fast it fills; far above 1 for drifts, as nobody drifts all the time

    // What content says about that class; a class that it leaves out fills its boost with time.
    static const BoostFill& Of(CarClass carClass);

    static void Describe(auto& type) {
        type.Field("Class", &BoostFill::Class);
        type.Field("Type", &BoostFill::Type);
        type.Field("Speed", &BoostFill::Speed);
    }
};

}  // namespace vexa
