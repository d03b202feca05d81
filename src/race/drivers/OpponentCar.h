#pragma once

#include "career/OpponentData.h"
#include "race/drivers/Drv_AICarController.h"
#include "race/drivers/GhostPlayer.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// A car that isn't the player's. An OpponentCar is a ghost: it shows a lap that somebody has driven before, and one can
// see and drive through it. The derived OpponentAICar is a real car.
class OpponentCar : public CarBaseData {
public:
    std::shared_ptr<OpponentData> Data;  // the driver and his car

    // Builds the ghost's body from Data.
    void SetOpponentCarBody();
    // Makes the ghost fainter near the player's car.
    void SetGhostFade(Vector3 playerPosition);
    // The lights are green: the ghost begins its lap.
    virtual void OnStartRace();
    // Turns the ghost's wheels as it moves.
    void OnFrame() override;

private:
    std::vector<Ref<Object>> _wheels;
    GhostPlayer::Materials _ghostMaterials;
    Vector3 _lastPosition;  // in the frame before, to see how far the wheels have rolled
};

// A real car with an engine, not a ghost. The game drives it or, online, a person elsewhere.
class OpponentAICar : public OpponentCar {
public:
    // `engineFactor` makes the engine stronger or weaker. It doesn't change the attributes.
    void Initialize(std::shared_ptr<OpponentData> opponentData, AttributeData attributes, float engineFactor);
    // Gives the driver a strategy: how he keeps clear of other cars, and how hard he races. `layer` is the physics
    // layer of this car, and tells him what it can run into.
    void SetStrategy(const AIStrategy& strategy, Drv_AICarController& driver, int layer);
    // The lights are green: the car may drive.
    void OnStartRace() override;
    void OnFrame() override {}  // nothing: the wheels of a real car are turned by its physics
};

}  // namespace vexa
