/*
 * Gives the first Environment in the world a new horizon colour, at once or as a blend, when a
 * player's car enters the trigger or Execute is called.
 */
#include "track/land/SetFogColor.h"

#include "engine/graphics/Environment.h"
#include "engine/physics/Collider.h"
#include "track/build/LapCheckPoint.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// The haze takes its colour from the sky at the horizon.
void SetFogColor::Execute() {
    // A blend still running from an earlier call would go on writing its own colour over the new
    // one.
    _tween.Kill();
    const Ref<Environment> air = World::Instance().FindFirst<Environment>();
    if (!air) return;
    if (BlendDurationInSec <= 0) {
        air->Air.Horizon = TargetColor;
        return;
    }
    // The blend goes on after Execute returns, so both functions hold their own copy of `air`.
    const auto get = [air] { return air ? air->Air.Horizon : Color(); };
    const auto set = [air](Color color) {
        if (air) air->Air.Horizon = color;
    };
    _tween = Tween::To(get, set, TargetColor, BlendDurationInSec);
}

void SetFogColor::OnTriggerEntered(Collider& other) {
    const CarBaseData* car = LapCheckPoint::GetCarFromCollider(other);
    if (car && car->Owner().Get<PlayerCar>()) Execute();
}

static RegisterComponent<SetFogColor> registered("SetFogColor");

}  // namespace vexa
