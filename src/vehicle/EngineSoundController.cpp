/*
 * Lets the engine's pitch trail the car's speed, so that sudden changes don't make the sound jump.
 */
#include "vehicle/EngineSoundController.h"

#include "core/SoundManager.h"
#include "vehicle/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<EngineSoundController> registered("EngineSoundController");

void EngineSoundController::UpdateEnginePitch() {
    if (!carControllerV3 || !engine) return;
    _rpm = SmoothDamp(_rpm, carControllerV3->speed() / 100, _rpmVelocity, 0.5f, Time::Delta());
    // bonusRPM shifts the place on the curve after smoothing, so it acts at once. A curve value of
    // 0.5 gives a pitch of about 1.
    engine->Pitch = (GearBox.At(_rpm + bonusRPM) + 0.1f) * bonusPitch;
}

void EngineSoundController::PlayNOSBlast() {
    if (NOSBlast && SoundManager::SoundsEnabled()) NOSBlast->Play();
}

}  // namespace vexa
