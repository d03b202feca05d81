#pragma once

#include <memory>

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

struct CompetitorData;

// Base of every car in a race.
class CarBaseData : public Component {
public:
    // The driver; empty for the local player's car.
    std::shared_ptr<vexa::CompetitorData> CompetitorData;
    int StartingSlot = 0;     // not used: OpponentData has the slot
    int CurrentPosition = 0;  // from 1; 0 before there are places
    float Driven = 0;         // metres along the road since the start, as of the last look at the places

    Drv_CarControllerV3* drv() const;
    void EnableControls() { EnableControls(true); }
    void DisableControls();
    // With `switchEngine`, also starts the engine. That is for cars whose engine is off: one that runs would stop.
    virtual void EnableControls(bool switchEngine);
    // Called each time the player ends a lap: some cars get a boost for it.
    void FinishLap();

private:
    mutable Ref<Drv_CarControllerV3> _drv;
};

class PlayerCar : public CarBaseData {};

}  // namespace vexa
