#include "race/rules/DistanceJump.h"

#include <vector>

#include "core/values/DebugDraw.h"
#include "core/values/OrvelDebug.h"
#include "track/build/LapCheckPoint.h"

namespace vexa {

static RegisterComponent<DistanceJump> registered("DistanceJump");
static RegisterComponent<StuntRamp> ramp("StuntRamp");

// Developers see a cross of these colours where a car takes off and where it lands.
static constexpr Color TakeOff{0, 1, 0, 1}, Landing{1, 0, 0, 1};

static void Mark(const CarBaseData& car, Color color) {
    constexpr float Size = 1;    // metres
    constexpr int Diagonal = 0;  // a type of cross
    DebugDraw::DrawCross(car.Owner().Position(), color, Size, Diagonal);
}

void DistanceJump::Initialize(Track& track) {
    _track = &track;
    _carsBeingMeasured.clear();
    _carsMeasured.clear();
    OrvelDebug::Log("Measures jumps on " + track.Name());
}

const DistanceJump::DistanceJumpResult* DistanceJump::ResultOf(CarBaseData& car) const {
    const auto found = _carsMeasured.find(&car);
    return found == _carsMeasured.end() ? nullptr : &found->second;
}

void DistanceJump::OnTriggerEntered(Collider& other) {
    CarBaseData* car = LapCheckPoint::GetCarFromCollider(other);
    if (!car) return;
    // The trigger hangs in the air behind a ramp. Only the first jump of each car counts.
    if (!ResultOf(*car) && !_carsBeingMeasured.contains(car)) StartMeasuring(*car);
}

void DistanceJump::StartMeasuring(CarBaseData& car) {
    Mark(car, TakeOff);
    _carsBeingMeasured[&car] = {&car, 0};
}

void DistanceJump::OnFrame() {
    std::vector<CarBaseData*> landed;
    for (auto& [car, result] : _carsBeingMeasured) {
        if (!result.Car) continue;  // the car is gone, and `car` points nowhere
        result.Distance = Distance(car->Owner().Position(), MeasureFromPosition->Position());
        if (car->drv()->IsGrounded()) landed.push_back(car);
    }
    for (CarBaseData* car : landed) FinishMeasuring(*car);
}

void DistanceJump::FinishMeasuring(CarBaseData& car) {
    Mark(car, Landing);
    const DistanceJumpResult result = _carsBeingMeasured[&car];
    _carsBeingMeasured.erase(&car);
    _carsMeasured[&car] = result;
    OrvelDebug::Log(car.Name() + " jumped " + std::to_string(result.Distance) + " m");
}

}  // namespace vexa
