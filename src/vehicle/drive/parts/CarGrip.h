#pragma once

#include "core/UseEngine.h"
#include "engine/base/Curve.h"
#include "vehicle/drive/FrictionPreset.h"

namespace vexa {

// How a car holds on to the ground. A FrictionPreset is a curve: it tells how well a tyre holds, by how much it slips.
struct CarGrip {
    // Against sliding sideways. One for each kind of ground, in the order of FrictionPresetEnum.
    std::vector<FrictionPreset> FrictionCurves;
    // The same when the game drives the car: one for every ground.
    FrictionPreset AiFrictionCurve{"Ai", {12.5f, 2.05f, 1, 0.97f}};
    // For pulling and braking, on every ground.
    FrictionPreset ForwardFrictionPreset{"Forward", {12.5f, 2.05f, 0.92f, 0.97f}};

    // Newtons that press the car onto the road at 50 metres a second: so few that it is hardly felt. They grow with the
    // speed.
    float downForce = 25;
    float BumpyEffect = 0;  // factor on how hard rough ground shakes the wheels
    // How hard the ground beside the road brakes the car, at each speed. The curve counts speeds as shares of the car's
    // top speed.
    Curve OffRoadSlowDownForce;

    // A wheel that slips raises dust. The size of new puffs grows from 0 to 5 while it slips, and then shrinks again.
    float TireSmokeStartSpeed = 8;  // by how much that size grows in a second
    float TireSmokeEndSpeed = 5;    // by how much it shrinks in a second
};

}  // namespace vexa
