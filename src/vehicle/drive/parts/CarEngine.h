#pragma once

#include "core/UseEngine.h"
#include "engine/base/Curve.h"

namespace vexa {

// What drives a car and what stops it. The wheels read it.
struct CarEngine {
    Curve engineTorqueCurve;  // factor on engineTorque, by km/h
    float engineTorque = 2000;
    float brakeTorque = 2000;
    float maxEngineRPM = 7000;
    float maxspeed = 220;                         // km/h
    float LowerMaxSpeed = 0;                      // km/h, a little below maxspeed: OnDrvCarHitMaxspeed is raised there
    Vector2 WheelPowers;                          // share of the rear (x) and the front wheels (y)
    Curve HillBoostCurve;                         // extra torque for each degree of slope, by speed / maxspeed
    float UpHillBoost = 1.8f, DownHillBoost = 1;  // factors on that extra torque
};

}  // namespace vexa
