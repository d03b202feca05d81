/*
 * Spreads a model's values over the wheels in WheelColliderScripts, which has to be filled before
 * any of these calls: with an empty list they do nothing. SetSuspensions sets the tyres axle by
 * axle and then the springs, while a car on show gets the springs alone. UpdateSuspensionGrip
 * later overwrites just the side grip. Handling and the AI's grip are multiplied in here, and the
 * small setters store what they are given.
 */
#include "vehicle/assembly/SuspensionHandling.h"

#include "vehicle/body/CarModels.h"

namespace vexa {

// Front and rear differ in force, travel and damping, but both axles share the two curves.
static SpringValues SpringsOf(const CarValues& values, bool front) {
    return {.SpringMaxForce = front ? values.FrontSpringMaxForce : values.RearSpringMaxForce,
            .SpringTravel = front ? values.FrontSpringTravel : values.RearSpringTravel,
            .SpringForceCurve = values.SpringForceCurve,
            .Bump = front ? values.FrontBump : values.RearBump,
            .Rebound = front ? values.FrontRebound : values.RearRebound,
            .DamperCurve = values.DampingCurve};
}

// Picks the wheels of one axle by their wheelPlace, in the order of the list. The result points to
// the same wheels, so setting a value through it changes the car.
static SuspensionHandling::Wheels Axle(const SuspensionHandling::Wheels& wheels, bool front) {
    SuspensionHandling::Wheels axle;
    for (WheelController* wheel : wheels)
        if (IsFront(wheel->wheelPlace) == front) axle.push_back(wheel);
    return axle;
}

SuspensionHandling::Wheels SuspensionHandling::FrontWheels() const { return Axle(WheelColliderScripts, true); }

SuspensionHandling::Wheels SuspensionHandling::RearWheels() const { return Axle(WheelColliderScripts, false); }

// Null when no wheel has this place, so the caller has to check.
WheelController* SuspensionHandling::GetWheelController(WheelPlace place) const {
    for (WheelController* wheel : WheelColliderScripts)
        if (wheel->wheelPlace == place) return wheel;
    return nullptr;
}

// The "extremum value" is the tyre's grip: a factor on the force that it can hold. `fFriction` is the friction along
// the car, and `sFriction` the friction to its sides.
void SuspensionHandling::SetExtremumForwardValue(float value, const Wheels& wheels) {
    // The wheel keeps the normal and the boosted grip beside the current one. All three are set
    // together, so that they fit the same car: a value of 1.2 gives 1.2, 1.2 and 2.4.
    for (WheelController* wheel : wheels) {
        wheel->fFriction.forceCoefficient = value;
        wheel->DefaultForwardFriction = value;
        wheel->BoostForwardFriction = 2 * value;  // while the car boosts
    }
}

void SuspensionHandling::SetExtremumSideValue(float value, const Wheels& wheels) {
    for (WheelController* wheel : wheels) wheel->sFriction.forceCoefficient = value;
}

void SuspensionHandling::SetExtremumSlipForwardValue(float value, const Wheels& wheels) {
    for (WheelController* wheel : wheels) wheel->fFriction.slipCoefficient = value;
}

void SuspensionHandling::SetExtremumSlipSideValue(float value, const Wheels& wheels) {
    for (WheelController* wheel : wheels) wheel->sFriction.slipCoefficient = value;
}

void SuspensionHandling::SetForwardMaxForce(float value, const Wheels& wheels) {
    for (WheelController* wheel : wheels) wheel->fFriction.maxForce = value;
}

void SuspensionHandling::SetSideMaxForce(float value, const Wheels& wheels) {
    for (WheelController* wheel : wheels) wheel->sFriction.maxForce = value;
}

// The AI's grip goes into the side coefficient alone. With a handling of 0.9 and an aiGrip of 0.8,
// the side grip is multiplied by 0.72, but the forward grip and both force limits by 0.9. Slip
// coefficients are taken as they are. A force limit of 0 stays 0 after the multiplication, so it
// still means no limit.
void SuspensionHandling::SetSuspensions(const CarValues& values, float handling, bool isAi, float aiGrip) {
    const float grip = isAi ? handling * aiGrip : handling;
    const Wheels front = FrontWheels(), rear = RearWheels();
    SetExtremumSideValue(grip * values.FrontSideForceCoefficient, front);
    SetExtremumForwardValue(handling * values.FrontForwardForceCoefficient, front);
    SetExtremumSlipSideValue(values.FrontSideSlipCoefficient, front);
    SetExtremumSlipForwardValue(values.FrontForwardSlipCoefficient, front);
    SetForwardMaxForce(handling * values.FrontForwardMaxForce, front);
    SetSideMaxForce(handling * values.FrontSideMaxForce, front);
    SetExtremumSideValue(grip * values.RearSideForceCoefficient, rear);
    SetExtremumForwardValue(handling * values.RearForwardForceCoefficient, rear);
    SetExtremumSlipSideValue(values.RearSideSlipCoefficient, rear);
    SetExtremumSlipForwardValue(values.RearForwardSlipCoefficient, rear);
    SetForwardMaxForce(handling * values.RearForwardMaxForce, rear);
    SetSideMaxForce(handling * values.RearSideMaxForce, rear);
    SetSprings(values, handling);
}

void SuspensionHandling::SetPreviewSuspensions(const CarValues& values) { SetSprings(values, 1); }

// Each wheel is moved to the model's place before MyStart, because MyStart notes that place. In
// the other order, the wheel would keep the place from before.
void SuspensionHandling::SetSprings(const CarValues& values, float handling) {
    for (WheelController* wheel : WheelColliderScripts) {
        SetSpring(*wheel, SpringsOf(values, IsFront(wheel->wheelPlace)), handling);
        wheel->Owner().SetLocalPosition(CarModels::WheelPosition(values, wheel->wheelPlace));
        wheel->MyStart();  // notes the place that the wheel has now
    }
}

// Handling scales both damper forces, but not the spring's greatest force. With a handling of 0.8,
// the length factor is 1.1, so a travel of 0.65 m becomes 0.715 m. With a handling of 1, the
// travel stays as the model has it.
void SuspensionHandling::SetSpring(WheelController& wheel, const SpringValues& spring, float handling) {
    wheel.damper.unitBumpForce = spring.Bump * handling;
    wheel.damper.unitReboundForce = spring.Rebound * handling;
    wheel.damper.dampingCurve = spring.DamperCurve;
    wheel.spring.maxForce = spring.SpringMaxForce;
    // A car whose `handling` is below 1 has longer springs, which are softer.
    wheel.spring.maxLength = Lerp(1.5f, 1.0f, handling) * spring.SpringTravel;
    wheel.spring.forceCurve = spring.SpringForceCurve;
}

// Starts from the model's values and not from the wheels' current grip, so repeated calls don't
// add up. For the same reason, `grip` has to contain the handling: with the difficulty alone, the
// handling would be lost.
void SuspensionHandling::UpdateSuspensionGrip(const CarValues& values, float grip) {
    SetExtremumSideValue(grip * values.FrontSideForceCoefficient, FrontWheels());
    SetExtremumSideValue(grip * values.RearSideForceCoefficient, RearWheels());
}

}  // namespace vexa
