#include "race/rules/TrackCoinItem.h"

#include "core/sound/SoundManager.h"
#include "engine/base/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Collider.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

static RegisterComponent<TrackCoinItem> coin("TrackCoinItem");

// The glitter moves on with the car: left behind, it would fly into the camera.
void TrackCollectableItem::PlayEffect() {
    if (PickEffect) PickEffect->Play(_pickersVelocity);
}

// Coins that are picked up side by side ring as one.
static void Ring() {
    static constexpr double Together = 0.05;  // seconds
    static double last = -1;
    if (std::abs(Time::Now() - last) < Together) return;
    last = Time::Now();
    SoundManager::PlayUISoundWithDuplicates("GAME_coin");
}

// Waiting coins turn, all alike. A coin close to the camera would hide the road, so it shrinks there.
void TrackCoinItem::OnFrame() {
    static constexpr float TurnsPerSecond = 0.5f;
    static constexpr float Gone = 3.5f, Whole = 7.5f;  // metres from the camera
    if (Application::IsHeadless()) return;
    if (!Triggerred)
        Owner().SetLocalRotation(Quaternion::Euler(0, std::fmod(Time::Now() * TurnsPerSecond, 1.0f) * 360, 0));
    const Camera* camera = Camera::Main();
    if (!Shown || !camera) return;
    const float away = Distance(camera->Owner().Position(), Owner().Position());
    Shown->SetLocalScale(Vector3::One * MapToClamped(away, Gone, Whole, 0, 1));
}

void TrackCoinItem::OnTriggerEntered(Collider& other) {
    const Body* body = other.AttachedBody();
    const auto* car = body ? body->Owner().Get<Drv_CarControllerV3>() : nullptr;
    // Only the player's own car picks coins up, and only while he controls it. Behind the finish it rolls on without
    // him, and its race is already paid.
    if (Triggerred || !car || !car->IsLocal || !car->canControl()) return;
    Triggerred = true;
    if (auto* trigger = Owner().Get<Collider>()) trigger->SetEnabled(false);
    _pickersVelocity = body->Velocity();
    PickUpItem(Item.Worth());
}

void TrackCoinItem::PickUpItem(const Currency& currency) {
    if (const RaceItemStack* stack = ItemStack(); stack && stack->CollectibleControl)
        stack->CollectibleControl->PickUpItem(currency);
    PlayEffect();
    Ring();
    Start(FlyAway(0.5f));
}

Routine TrackCoinItem::FlyAway(float seconds) {
    static constexpr Vector3 Away{0, 0, 10};  // metres a second, ahead along the road
    for (float passed = 0; passed < seconds; passed += Time::FixedStep) {
        if (const Camera* camera = Camera::Main())
            Owner().SetRotation(Quaternion::LookRotation(camera->Owner().Forward(), camera->Owner().Up()));
        Owner().SetLocalPosition(Owner().LocalPosition() + Away * Time::FixedStep);
        // The camera comes nearer faster than the coin flies: a coin that didn't shrink would swell to the size of a
        // wheel.
        Owner().SetLocalScale(Vector3::One * std::pow(1 - passed / seconds, 2.0f));
        co_await FixedStep();
    }
    Owner().SetActive(false);
}

}  // namespace vexa
