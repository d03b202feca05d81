#pragma once

#include "career/OpponentData.h"
#include "race/Drv_AICarController.h"
#include "vehicle/CarBaseData.h"

namespace vexa {

// A car that isn't the player's.
class OpponentCar : public CarBaseData {
public:
    std::shared_ptr<OpponentData> Data;

    // The standings row of that driver in the running cup; the career answers.
    static inline std::function<std::shared_ptr<vexa::CompetitorData>(const std::string& name)> StandingsRow =
        [](const std::string&) { return nullptr; };

    // Builds the see-through body of a ghost from Data. Nothing can touch it.
    void SetOpponentCarBody();
    // The lights are green.
    virtual void OnStartRace() {}

protected:
    // Of the opponent's car, in the colours that he chose.
    CarValues& ValuesOfCar() const;
};

// One that the game drives.
class OpponentAICar : public OpponentCar {
public:
    // The attributes are scaled by the difficulty already.
    void Initialize(std::shared_ptr<OpponentData> opponentData, AttributeData paramAttributes,
                    float paramAiDIfficultyMultiplier);
    // The driver looks out for everything that his car can touch.
    void SetStrategy(const AIStrategy& strategy, Drv_AICarController& driver, int layer);
    void OnStartRace() override;
};

}  // namespace vexa
