/*
 * Turns the events of the player's car into feedback on the screen. GetVehicle binds the first
 * local car that spawns: when a drift or a jump starts, Begin takes a bubble from the pool, and
 * when it stops, End lets the bubble go. Boosts drive the camera effects instead. In between,
 * OnFrame writes the current points into the bubbles that are held.
 */
#include "race/display/Drv_DisplayEffects.h"

#include "core/values/EnvironmentSettings.h"
#include "engine/graphics/FollowCamera.h"

namespace vexa {

static RegisterComponent<Drv_DisplayEffects> registered("Drv_DisplayEffects");

void Drv_DisplayEffects::OnEnabled() {
    _spawnListener =
        Drv_CarControllerV3::OnDrvPlayerSpawned.Add(this, [this](Drv_CarControllerV3& car) { GetVehicle(car); });
}

void Drv_DisplayEffects::OnDisabled() { Drv_CarControllerV3::OnDrvPlayerSpawned.Remove(_spawnListener); }

// If the car is the player's, its boosts, drifts and jumps are shown from now on.
void Drv_DisplayEffects::GetVehicle(Drv_CarControllerV3& car) {
    // The test of carController also keeps a second spawn from adding the listeners below again.
    if (carController || !car.IsLocal) return;
    carController = &car;
    if (CameraEffects) {
        CameraEffects->MyStart();
        car.OnDrvNosStartUse.Add(this, [this] {
            CameraEffects->PlayHyperSpaceEffect();
            FollowCamera::ShakeMain(FollowCamera::LightShake);
        });
        car.OnDrvNosStopUse.Add(this, [this](Vector3) { CameraEffects->StopHyperSpaceEffect(); });
    }
    car.OnDrvStartDrift.Add(this, [this] { Begin(DriftFeedbackItem, UIScorefeedbackItem::DriftIcon); });
    car.OnDrvStopDrift.Add(this, [this](float) { End(DriftFeedbackItem); });
    car.OnDrvCarStartAir.Add(this, [this] { Begin(AirFeedbackItem, UIScorefeedbackItem::JumpIcon); });
    car.OnDrvCarLanding.Add(this, [this](float, float) { End(AirFeedbackItem); });
    Initialized = true;
}

void Drv_DisplayEffects::Begin(Ref<UIScorefeedbackItem>& item, int icon) {
    // An item that was null stays null after this return, and both OnFrame and End then pass over
    // it.
    if (EnvironmentSettings::Active().DisableInGameUI || !carController->canControl()) return;
    item = &FeedbackContainer->GetNextItemInPool();
    item->Owner().SetActive(false);  // a bubble that still shows something begins anew
    item->Owner().SetActive(true);
    item->SetIcon(icon);
}

void Drv_DisplayEffects::End(Ref<UIScorefeedbackItem>& item) {
    if (item) item->EndAnimation();
    // Otherwise OnFrame could write the next stunt's points into a bubble that has already ended,
    // when Begin has taken no new one.
    item = nullptr;
}

void Drv_DisplayEffects::OnFrame() {
    if (!Initialized || !carController) return;
    if (DriftFeedbackItem && carController->Stunts.DriftingNow)
        DriftFeedbackItem->UpdateScore(carController->Stunts.DriftPoints);
    if (AirFeedbackItem && carController->Stunts.AirNow)
        AirFeedbackItem->UpdateScore(carController->Stunts.InAirPoints);
}

}  // namespace vexa
