/*
 * Lights the exhaust flames of a car while it boosts. The chassis hangs a flame under each outlet
 * before it starts the outlet, which then finds its car among its parents and follows the boost
 * frame by frame.
 */
#include "spare/vehicle/Drv_Exhaust.h"

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<Drv_Exhaust> registered("Drv_Exhaust");
static RegisterComponent<ChassisExhausts> exhausts("ChassisExhausts");

void Drv_Exhaust::MyStart() {
    if (Drv_Settings::Instance().dontUseAnyParticleEffects)
        Owner().Destroy();
    else
        _carController = Owner().GetInParents<Drv_CarControllerV3>();
}

void Drv_Exhaust::OnFrame() {
    // While the engine is off nothing is written, so the flame keeps its last state.
    if (_carController && particle && _carController->engineRunning())
        particle->IsEmitting = _carController->Boost.IsBoosting();
}

void ChassisExhausts::MyStart(NosType boost) {
    const bool nitro = boost == NosType::NoS || boost == NosType::DriftNoS;
    for (const Ref<Drv_Exhaust>& outlet : ExhausScripts) {
        if (!outlet) continue;
        const Object* flame = Instantiate(nitro ? NosParticle : KERSParticle, &outlet->Owner());
        if (flame) outlet->particle = flame->GetInChildren<Particles>();
        outlet->MyStart();
    }
}

}  // namespace vexa
