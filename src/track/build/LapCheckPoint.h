#pragma once

#include <vector>

#include "core/flow/EventManager.h"
#include "engine/physics/Collider.h"
#include "track/build/ITrackInitialize.h"

namespace vexa {

class CarBaseData;
class LapCheckPoint;

// A car has driven through all checkpoints and crossed the finish line.
struct EventCompetitorFinishedLap : GameEvent {
    Ref<CarBaseData> Player;  // that car; it may be a rival's
};

// A car has driven through one checkpoint. Listeners for finished laps don't hear of it.
struct EventCompetitorPassCheckpoint : EventCompetitorFinishedLap {
    Ref<vexa::LapCheckPoint> LapCheckPoint;
};

// A gate across the road. It only reports the cars that drive through; the race decides what that means.
class LapCheckPoint : public Component, public ITrackInitialize {
public:
    std::vector<Ref<CarBaseData>> PassedCars;  // the cars that came through in their current lap

    // The car whose body carries the collider; null for anything else.
    static CarBaseData* GetCarFromCollider(const Collider& collider);

    bool HasVisited(const CarBaseData& car) const;
    // The race calls it when this was the next checkpoint that the car had to pass.
    void MarkVisited(CarBaseData& car);
    void ResetForPlayer(const CarBaseData& car);  // forgets that the car came here, for its next lap

    void Initialize(Track& track) override;
    void OnCreated() override;
    void OnTriggerEntered(Collider& other) override;

private:
    Ref<EventManager> _eventManager;
};

}  // namespace vexa
