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
    int StartingSlot = 0;     // unused, but part of the public interface: OpponentData has the slot
    int CurrentPosition = 0;  // from 1; 0 before there are places
    float Driven = 0;         // metres along the road since the start, measured whenever the places are worked out

    Drv_CarControllerV3* drv() const;
    // Lets the car be driven. With `switchEngine`, its engine is switched, too: it starts if it is off, but stops if it
    // is running. So pass true only for a car whose engine is off.
    virtual void EnableControls(bool switchEngine);
    void EnableControls() { EnableControls(true); }
    void DisableControls();
    // Called on the player's car each time it ends a lap: some cars get a boost for it.
    void FinishLap();

private:
    mutable Ref<Drv_CarControllerV3> _drv;
};

class PlayerCar : public CarBaseData {};

}  // namespace vexa
