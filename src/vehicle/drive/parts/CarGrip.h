#pragma once

#include "core/UseEngine.h"
#include "engine/base/Curve.h"
#include "vehicle/drive/FrictionPreset.h"

namespace vexa {

// How well a car holds on to the ground. A FrictionPreset is a curve: for each amount of slip, it says how well the
// tyre still holds. A preset's four numbers shape its curve.
struct CarGrip {
    // How well the tyres keep a car from sliding sideways when a person drives it. There is a curve for each kind of
    // ground, in the order of FrictionPresetEnum.
    std::vector<FrictionPreset> FrictionCurves;
    // How well the tyres keep a car from sliding sideways when the game drives it. This curve is used on all kinds of
    // ground.
    FrictionPreset AiFrictionCurve{"Ai", {12.5f, 2.05f, 1, 0.97f}};
    // How well the tyres hold when the car speeds up or brakes. This curve is used on all kinds of ground, too.
    FrictionPreset ForwardFrictionPreset{"Forward", {12.5f, 2.05f, 0.92f, 0.97f}};

    // The force that presses the car onto the road: so many newtons at 50 metres a second, and more at a higher speed.
    // It is so small that the car hardly feels it.
    float downForce = 25;
    float BumpyEffect = 0;  // factor on how hard rough ground shakes the wheels
    // How hard the ground beside the road brakes the car, as a curve over the car's speed. A speed of 1 is the car's
    // top speed.
    Curve OffRoadSlowDownForce;

    // A wheel that slips raises dust. The size of new puffs grows from 0 to 5 while it slips, and then shrinks again.
    float TireSmokeStartSpeed = 8;  // by how much that size grows in a second
    float TireSmokeEndSpeed = 5;    // by how much it shrinks in a second
};

}  // namespace vexa
