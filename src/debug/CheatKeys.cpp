#include "debug/CheatKeys.h"

#include "career/CupManager.h"
#include "core/flow/MainController.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/input/Input.h"
#include "race/flow/StateRace.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CheatKeys> registered("CheatKeys");

void CheatKeys::OnFrame() {
    if (!EnvironmentSettings::Active().CheatsActive) return;
    if (Input::WentDown(Key::N))
        if (const RacingLeague* league = CupManager::Instance().ActiveLeague) CupPay::GivePlayerTrophies(*league, 1000);
    if (!Input::WentDown(Key::B)) return;
    const BaseController* scene = MainController::Instance()->CurrentController();
    if (auto* race = dynamic_cast<StateRace*>(scene ? scene->GetActiveState() : nullptr)) race->QuickFinish();
}

void CheatKeys::OnFixedStep() {
    if (!EnvironmentSettings::Active().CheatsActive || !Input::IsHeld(Key::G)) return;
    // A special boost starts even when the car has too little nitro. It takes the nitro at its end, and that can leave
    // the car with less than 0. So the next boost waits until the last one is over and the nitro is back at 0.
    constexpr float BoostSeconds = 1;
    for (Drv_CarControllerV3* car : World::Instance().FindAll<Drv_CarControllerV3>()) {
        const bool isPlayerDriving = car->IsLocal && car->canControl() && !car->AIController();
        const bool mayBoost = !car->Boost.IsBoosting() && car->Boost.NoS() >= 0;
        if (isPlayerDriving && mayBoost) car->Boost.StartSpecialBoost(BoostSeconds);
    }
}

}  // namespace vexa
