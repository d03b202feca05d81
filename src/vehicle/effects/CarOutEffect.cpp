/*
 * Makes the burst once, ahead of time, and replays that same object wherever the car's controller
 * reports the car as out. Until MyStart has run, PlayBoomEffect finds no burst and does nothing.
 */
#include "vehicle/effects/CarOutEffect.h"

#include "engine/base/Application.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/effects/Particles.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarOutEffect> registered("CarOutEffect");

void CarOutEffect::MyStart() {
    // The flag is set even when headless, so a second call can't add another burst or listener.
    if (std::exchange(_initialized, true) || Application::IsHeadless()) return;
    _boom = Instantiate(BoomEffect);
    if (auto* car = Owner().Get<Drv_CarControllerV3>())
        car->OnDrvPlayerDisapled.Add(this,
                                     [this](Vector3 position, bool isOthers) { PlayBoomEffect(position, isOthers); });
}

void CarOutEffect::PlayBoomEffect(Vector3 position, bool isOthers) {
    if (!_boom) return;
    _boom->SetPosition(position);
    for (Particles* part : _boom->GetAllInChildren<Particles>()) part->Play();
    if (!isOthers) FollowCamera::ShakeMain(FollowCamera::LightShake);
}

void CarOutEffect::OnDestroyed() {
    if (_boom) _boom->Destroy();
}

}  // namespace vexa
