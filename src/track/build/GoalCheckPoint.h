#pragma once

#include <vector>

#include "track/build/LapCheckPoint.h"

namespace vexa {

// The start and finish line. It knows the checkpoints that make a lap, in driving order.
class GoalCheckPoint : public Component, public ITrackInitialize {
public:
    // Sent for each lap. It is declared in LapCheckPoint.h only because another event there derives from it.
    using EventCompetitorFinishedLap = vexa::EventCompetitorFinishedLap;

    Ref<LapCheckPoint> LapCheckPointTemplate;  // copied for each checkpoint that is made
    std::vector<Ref<LapCheckPoint>> CheckPoints;

    bool HasVisitedAllLapCheckPoints(const CarBaseData& car) const;
    // From now on, the car must visit all checkpoints again.
    void ResetCheckPoints(const CarBaseData& car);

    // Makes a checkpoint there; null without a template.
    LapCheckPoint* AddCheckPointAt(Vector3 position, Quaternion rotation);
    // Takes over a checkpoint that stands on the track already.
    void AddCheckPointAt(LapCheckPoint& checkpoint);
    void ClearCheckPoints();

    void Initialize(Track& track) override;
    void OnCreated() override;
    void OnTriggerEntered(Collider& other) override;
    void OnFrame() override;

    static void Describe(auto& type) { type.Field("LapCheckPointTemplate", &GoalCheckPoint::LapCheckPointTemplate); }

private:
    Ref<EventManager> _eventManager;
    std::vector<Ref<CarBaseData>> _crossed;  // since the last frame
};

}  // namespace vexa
