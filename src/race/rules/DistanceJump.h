#pragma once

#include <map>

#include "track/build/ITrackInitialize.h"
#include "track/build/Track.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// A trigger behind a ramp that measures how far each car jumps. Only the first jump of a car counts.
class DistanceJump : public Component, public ITrackInitialize {
public:
    struct DistanceJumpResult {
        Ref<CarBaseData> Car;
        float Distance = 0;  // metres
    };

    Ref<Object> MeasureFromPosition;

    void StartMeasuring(CarBaseData& car);
    void FinishMeasuring(CarBaseData& car);
    // Null for a car that hasn't landed yet.
    const DistanceJumpResult* ResultOf(CarBaseData& car) const;

    void Initialize(Track& track) override;
    void OnTriggerEntered(Collider& other) override;
    void OnFrame() override;

    static void Describe(auto& type) { type.Field("MeasureFromPosition", &DistanceJump::MeasureFromPosition); }

private:
    Ref<Track> _track;
    std::map<CarBaseData*, DistanceJumpResult> _carsBeingMeasured, _carsMeasured;
};

// Marks a ramp. Nothing asks for it yet.
class StuntRamp : public Component, public ITrackInitialize {
public:
    void Initialize(Track& track) override { _track = &track; }

private:
    Ref<Track> _track;
};

}  // namespace vexa
