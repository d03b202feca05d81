/*
 * Raises a car's top speed by its place in the race, at intervals, always starting from the limits
 * that Initialize stored.
 */
#include "race/rules/CarPerformanceEqualizer.h"

#include <algorithm>

namespace vexa {

void CarPerformanceEqualizer::Initialize(Drv_CarControllerV3& controller, CarBaseData& baseData, float startDelay) {
    _controller = &controller;
    _car = &baseData;
    // Updates multiply these stored values, so the shares don't pile up. A second call after an
    // update could store a raised speed.
    _ownMaxSpeed = controller.Engine.maxspeed;
    _ownMaxRevolutions = controller.Engine.maxEngineRPM;
    _secondsToUpdate = startDelay;
}

void CarPerformanceEqualizer::OnFrame() {
    if (!_controller || !_car) return;
    _secondsToUpdate -= Time::Delta();
    if (_secondsToUpdate >= 0) return;
    _secondsToUpdate = updateInterval;
    UpdateCarPerformance(_car->CurrentPosition);
}

void CarPerformanceEqualizer::UpdateCarPerformance(int position) {
    // Places below 1 count as the first. With the default shares, place 4 gives index 3, and a top
    // speed of 200 becomes 212.
    const auto place = static_cast<std::size_t>(std::clamp(position, 1, 6) - 1);  // later ones count as the sixth
    _controller->Engine.maxspeed = _ownMaxSpeed * (1 + increaseMaxSpeedByPositionInRace[place]);
    // Nothing reads maxEngineRPM yet, so the car doesn't accelerate any faster.
    _controller->Engine.maxEngineRPM = _ownMaxRevolutions * (1 + increaseAccelerationByPositionInRace[place]);
}

}  // namespace vexa
