#pragma once

#include "gamedata/CarValues.h"
#include "vehicle/drive/WheelController.h"

namespace vexa {

struct SpringValues {
    float SpringMaxForce = 35000;  // newtons
    float SpringTravel = 0.65f;    // metres
    Curve SpringForceCurve;
    float Bump = 1200;     // factor on DamperCurve for a spring that is pressed
    float Rebound = 1050;  // the same for one that stretches
    Curve DamperCurve;
};

// Sets up the four wheels of a car: grip, springs, dampers and places, by the car's values and its handling.
class SuspensionHandling {
public:
    using Wheels = std::vector<WheelController*>;
    Wheels WheelColliderScripts;

    Wheels FrontWheels() const;
    Wheels RearWheels() const;
    WheelController* GetWheelController(WheelPlace place) const;

    // `handling` is a factor on grip and dampers. `aiGrip` is one more on the side grip of an AI car.
    void SetSuspensions(const CarValues& values, float handling, bool isAi, float aiGrip);
    // Only the springs: a car on show doesn't slide.
    void SetPreviewSuspensions(const CarValues& values);
    // Sets only the side grip, when the difficulty of an AI car changes. `grip` is the product of `handling`,
    // `aiGrip` and the difficulty.
    void UpdateSuspensionGrip(const CarValues& values, float grip);

    // Sets a factor on the tyres' grip along the car. While the car boosts, twice this factor holds.
    static void SetExtremumForwardValue(float value, const Wheels& wheels);
    // Sets a factor on the tyres' grip to the sides.
    static void SetExtremumSideValue(float value, const Wheels& wheels);
    // These two set a factor on how much the tyres slip: along the car, and to its sides.
    static void SetExtremumSlipForwardValue(float value, const Wheels& wheels);
    static void SetExtremumSlipSideValue(float value, const Wheels& wheels);
    // The most force that a tyre passes on, in newtons; 0 is no limit.
    static void SetForwardMaxForce(float value, const Wheels& wheels);
    static void SetSideMaxForce(float value, const Wheels& wheels);

private:
    void SetSprings(const CarValues& values, float handling);
    static void SetSpring(WheelController& wheel, const SpringValues& spring, float handling);
};

}  // namespace vexa
