/*
 * Feeds the speed display and the two arcs of boost chunks from the car that the spawn event hands
 * over. OnEnabled subscribes to that event, and GetVehicle keeps the first local car and either
 * builds the chunks or hides the boost controls. After that, OnFrame passes the car's values on
 * through ShowBoost and ShowSpeed while the car can be controlled. These two remember what they
 * last showed, in BoostFill and lastSpeed, to notice a change.
 */
#include "race/display/Drv_DashboardInputs.h"

#include <algorithm>
#include <utility>

#include "core/sound/SoundManager.h"
#include "engine/scene/Make.h"

namespace vexa {

static RegisterComponent<Drv_DashboardInputs> registered("Drv_DashboardInputs");

static constexpr float FullBar = 208.333f;  // real km/h at which the bar is full; the display says 333 then

void Drv_DashboardInputs::OnEnabled() {
    _spawnListener =
        Drv_CarControllerV3::OnDrvPlayerSpawned.Add(this, [this](Drv_CarControllerV3& car) { GetVehicle(car); });
}

void Drv_DashboardInputs::OnDisabled() { Drv_CarControllerV3::OnDrvPlayerSpawned.Remove(_spawnListener); }

void Drv_DashboardInputs::MakeChunks(Object& container, std::vector<Ref<UIBoosterChunk>>& chunks) const {
    if (!container.Children().empty()) return;
    const int count = carController->Boost.NosChuncks;
    for (int i = 0; i < count; ++i) {
        Object& made = Make(inspBoosterChunkPrefab, &container);
        // The division is an integer one: five chunks get the factors -2 to 2, and four get -2 to
        // 1.
        made.SetLocalRotation(Quaternion::Euler(0, 0, ChunkBoosterRotationChange * static_cast<float>(i - count / 2)));
        chunks.push_back(made.Get<UIBoosterChunk>());
    }
}

void Drv_DashboardInputs::GetVehicle(Drv_CarControllerV3& car) {
    if (carController || !car.IsLocal) return;
    carController = &car;
    // useNOS only tells whether the car has a boost.
    if (car.Boost.useNOS()) {
        MakeChunks(*inspBoosterChunkContainerLeft, BoosterChunksImagesLeft);
        MakeChunks(*inspBoosterChunkContainerRight, BoosterChunksImagesRight);
    } else {
        NOSButtonLeft->Owner().SetActive(false);
        NOSButtonRight->Owner().SetActive(false);
        inspBoosterChunkContainerLeft->SetActive(false);
        inspBoosterChunkContainerRight->SetActive(false);
    }
    if (SteerContainer) SteerContainer->SetActive(!car.AIController());
}

void Drv_DashboardInputs::ShowBoost() {
    const float before = std::exchange(BoostFill, carController->Boost.NoS() / carController->Boost.NosChuckSize());
    // The whole part counts the full chunks. A rise from 1.9 to 2.1 plays the sound; a rise from
    // 2.1 to 2.6, or a falling boost, doesn't.
    if (static_cast<int>(BoostFill) > static_cast<int>(before)) SoundManager::PlayUISound("GAME_boost_ready");
    for (auto* chunks : {&BoosterChunksImagesLeft, &BoosterChunksImagesRight})
        for (std::size_t i = 0; i < chunks->size(); ++i)
            (*chunks)[i]->SetFillValue(std::clamp(BoostFill - static_cast<float>(i), 0.0f, 1.0f));
}

void Drv_DashboardInputs::ShowSpeed() {
    const float speed = carController->speed();
    SpeedBar->FillAmount = speed / FullBar;
    const int shown = static_cast<int>(speed * ShownSpeedFactor);
    // The text is written anew only when the whole number changes; lastSpeed starts at -1, so a
    // standing car still gets its 0.
    if (shown == lastSpeed) return;
    lastSpeed = shown;
    staticStringSpeed.Set(shown);
    SpeedText->Value = staticStringSpeed.Value();
}

void Drv_DashboardInputs::OnFrame() {
    if (Drv_Settings::Instance().uiType == UIType::None) {
        Owner().SetActive(false);
        SetEnabled(false);
        return;
    }
    if (!carController || !carController->canControl()) return;
    if (carController->Boost.useNOS()) ShowBoost();
    ShowSpeed();
}

}  // namespace vexa
