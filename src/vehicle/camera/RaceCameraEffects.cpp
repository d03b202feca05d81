#include "vehicle/camera/RaceCameraEffects.h"

namespace vexa {

static RegisterComponent<RaceCameraEffects> registered("RaceCameraEffects");

void RaceCameraEffects::StartOnScreenOffroadEffect() {
    if (OnScreenOffroadEffect) SetEffectRate(*OnScreenOffroadEffect, OnScreenEffectRate);
    SetEmitting(OnScreenOffroadEffect, true);
}

}  // namespace vexa
