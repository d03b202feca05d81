#pragma once

#include "career/OpponentData.h"
#include "race/drivers/Drv_AICarController.h"
#include "race/drivers/GhostPlayer.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

// A car that isn't the player's.
class OpponentCar : public CarBaseData {
public:
    std::shared_ptr<OpponentData> Data;

    // Builds the see-through body of a ghost from Data. Nothing can touch it.
    void SetOpponentCarBody();
    // Makes a ghost fainter near the player's car.
    void SetGhostFade(Vector3 playerPosition);
    // The lights are green: a ghost drives its lap from the start.
    virtual void OnStartRace();

    void OnFrame() override;

private:
    std::vector<Ref<Object>> _wheels;  // only a ghost's
    GhostPlayer::Materials _ghostMaterials;
    Vector3 _lastPosition;  // in the frame before, to see how far the wheels have rolled
};

// An opponent's car with an engine: the game drives it or, online, a person elsewhere.
class OpponentAICar : public OpponentCar {
public:
    // The difficulty is a factor on the engine's force. It doesn't change the attributes.
    void Initialize(std::shared_ptr<OpponentData> opponentData, AttributeData attributes, float difficultyMultiplier);
    // The driver follows the strategy, and looks out for everything that can touch his car. `layer` is the car's.
    void SetStrategy(const AIStrategy& strategy, Drv_AICarController& driver, int layer);
    void OnStartRace() override;
    void OnFrame() override {}  // physics turns its wheels; only a ghost's are turned by hand
};

}  // namespace vexa
