#include "vehicle/effects/CarOutEffect.h"

#include "engine/base/Application.h"
#include "engine/graphics/FollowCamera.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarOutEffect> registered("CarOutEffect");

void CarOutEffect::MyStart() {
    if (std::exchange(_initialized, true) || Application::IsHeadless()) return;
    if (Object* boom = Instantiate(BoomEffect)) _boom = boom->GetInChildren<Particles>();
    if (auto* car = Owner().Get<Drv_CarControllerV3>())
        car->OnDrvPlayerDisapled.Add(this,
                                     [this](Vector3 position, bool isOthers) { PlayBoomEffect(position, isOthers); });
}

void CarOutEffect::PlayBoomEffect(Vector3 position, bool isOthers) {
    if (!_boom) return;
    _boom->Owner().SetPosition(position);
    _boom->Play();
    if (!isOthers) FollowCamera::ShakeMain(0);
}

void CarOutEffect::OnDestroyed() {
    if (_boom) _boom->Owner().Destroy();
}

}  // namespace vexa
