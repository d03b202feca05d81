#include "spare/vehicle/Drv_Exhaust.h"

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<Drv_Exhaust> registered("Drv_Exhaust");

void Drv_Exhaust::MyStart() {
    if (Drv_Settings::Instance().dontUseAnyParticleEffects)
        Owner().Destroy();
    else
        _carController = Owner().GetInParents<Drv_CarControllerV3>();
}

void Drv_Exhaust::MyStart(const std::string& flame) {
    if (const Object* made = Instantiate(flame, &Owner())) particle = made->GetInChildren<Particles>();
    MyStart();
}

void Drv_Exhaust::OnFrame() {
    if (_carController && particle && _carController->engineRunning())
        particle->IsEmitting = _carController->Boost.IsBoosting();
}

}  // namespace vexa
