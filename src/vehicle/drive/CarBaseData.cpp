#include "vehicle/drive/CarBaseData.h"

namespace vexa {

static RegisterComponent<PlayerCar> registered("PlayerCar");

Drv_CarControllerV3* CarBaseData::drv() const {
    if (!_drv) _drv = Owner().Get<Drv_CarControllerV3>();
    return _drv;
}

void CarBaseData::EnableControls(bool switchEngine) {
    if (!drv()) return;
    drv()->SetCanControl(true);
    if (switchEngine) drv()->KillOrStartEngine();  // starts it: callers ask for this while it is off
}

void CarBaseData::DisableControls() {
    if (drv()) drv()->SetCanControl(false);
}

void CarBaseData::FinishLap() {
    const bool getsBoost = drv() && drv()->IsSkill(SpecialPerk::FinishlineBoost);
    const bool canBoost = drv() && drv()->Boost.useNOS();
    if (getsBoost && canBoost) drv()->Boost.AddChuckBoost(1);  // enough for one boost
}

}  // namespace vexa
