#pragma once

#include <array>

#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// Keeps an online race together: the further back a car runs, the faster it may be.
class CarPerformanceEqualizer : public Component {
public:
    // By place: the share that is added to the car's own top speed.
    std::array<float, 6> increaseMaxSpeedByPositionInRace{0, 0.02f, 0.04f, 0.06f, 0.08f, 0.1f};
    // By place: the share that is added to the highest revolutions of the car's engine. They are set, but nothing
    // in the car uses them yet.
    std::array<float, 6> increaseAccelerationByPositionInRace{0, 0.02f, 0.04f, 0.06f, 0.08f, 0.1f};
    float updateInterval = 1;  // seconds

    // The car stays as it is for the first `startDelay` seconds.
    void Initialize(Drv_CarControllerV3& controller, CarBaseData& baseData, float startDelay);
    void UpdateCarPerformance(int position);

    void OnFrame() override;

private:
    Ref<Drv_CarControllerV3> _controller;
    Ref<CarBaseData> _car;
    float _secondsToUpdate = 0;
    float _ownMaxSpeed = 0;
    float _ownMaxRevolutions = 0;
};

}  // namespace vexa
