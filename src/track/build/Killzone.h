#pragma once

#include "core/flow/EventManager.h"
#include "engine/physics/Collider.h"
#include "track/build/ITrackInitialize.h"

namespace vexa {

class CarBaseData;

// The numbers travel to other players.
enum class KillReason { KILLZONE = 0, STUCK = 1, OFF_ROAD = 2, WRONG_CHECKPOINT = 3 };

// A car has to be put back on the road.
struct EventKillzoneEntered : GameEvent {
    using Reason = KillReason;
    static constexpr const char* KEY_REASON = "killReason";

    Ref<CarBaseData> Player;
    std::map<std::string, int> Data;  // the reason, under KEY_REASON

    EventKillzoneEntered() = default;
    EventKillzoneEntered(CarBaseData& car, Reason reason);
    Reason GetReason() const;
};

// Each car that enters this volume is put back on the road.
class Killzone : public Component, public ITrackInitialize {
public:
    using EventKillzoneEntered = vexa::EventKillzoneEntered;  // sent for each car that enters

    void Initialize(Track& track) override;
    void OnTriggerEntered(Collider& other) override;

private:
    Ref<EventManager> _eventManager;
};

}  // namespace vexa
