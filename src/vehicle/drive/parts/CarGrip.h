#pragma once

#include "core/UseEngine.h"
#include "engine/base/Curve.h"
#include "vehicle/drive/FrictionPreset.h"

namespace vexa {

// How a car holds on to each ground.
struct CarGrip {
    std::vector<FrictionPreset> FrictionCurves;  // for sliding sideways, by FrictionPresetEnum
    // For pulling and braking, on every ground.
    FrictionPreset ForwardFrictionPreset{"Forward", {12.5f, 2.05f, 0.92f, 0.97f}};
    // In place of the FrictionCurves, on every ground, while the game drives the car.
    FrictionPreset AiFrictionCurve{"Ai", {12.5f, 2.05f, 1, 0.97f}};
    float downForce = 25;        // how much the car's speed presses it onto the road
    float BumpyEffect = 0;       // factor on how hard rough ground shakes the wheels
    Curve OffRoadSlowDownForce;  // how hard ground beside the road brakes the car, by share of its top speed
    // By how much the dust of a slipping wheel grows and shrinks in a second. Its full size is 5.
    float TireSmokeStartSpeed = 8, TireSmokeEndSpeed = 5;
};

}  // namespace vexa
