#include "race/rules/CarPerformanceEqualizer.h"

#include <algorithm>

namespace vexa {

void CarPerformanceEqualizer::Initialize(Drv_CarControllerV3& controller, CarBaseData& baseData, float startDelay) {
    carController = &controller;
    carBaseData = &baseData;
    normalMaxSpeed = controller.Engine.maxspeed;
    normalMaxAcceleration = controller.Engine.maxEngineRPM;
    updateTimer = startDelay;
}

void CarPerformanceEqualizer::OnFrame() {
    if (!carController || !carBaseData) return;
    updateTimer -= Time::Delta();
    if (updateTimer >= 0) return;
    updateTimer = updateInterval;
    UpdateCarPerformance(carBaseData->CurrentPosition);
}

void CarPerformanceEqualizer::UpdateCarPerformance(int position) {
    const auto place = static_cast<std::size_t>(std::clamp(position, 1, 6) - 1);
    carController->Engine.maxspeed = normalMaxSpeed * (1 + increaseMaxSpeedByPositionInRace[place]);
    carController->Engine.maxEngineRPM = normalMaxAcceleration * (1 + increaseAccelerationByPositionInRace[place]);
}

}  // namespace vexa
