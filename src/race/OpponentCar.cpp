/*
 * Gives opponents their cars: a body without collisions for a ghost, or values, attributes and a
 * strategy for a car that the game drives. Both take the car's looks from Data, which has to be
 * set first.
 */
#include "race/OpponentCar.h"

#include "backend/GameConfig.h"
#include "career/CompetitorData.h"
#include "vehicle/CarValueControl.h"
#include "vehicle/ParkedCar.h"

namespace vexa {

CarValues& OpponentCar::ValuesOfCar() const {
    InventoryCarData& car = *Data->Build.Car;
    CarValues& values = *car.BaseCarValues();
    // Written into the car's own base values, which are returned by reference, not as a copy.
    values.Colors = car.GetColorIds();
    values.CarSplatMap = car.GetSplatMapId();
    return values;
}

void OpponentCar::SetOpponentCarBody() {
    if (!Data) return;
    Object& body = ParkCar(ValuesOfCar(), &Owner(), true);
    for (Collider* hull : body.GetAllInChildren<Collider>(true)) hull->SetEnabled(false);
}

void OpponentAICar::Initialize(std::shared_ptr<OpponentData> opponentData, AttributeData paramAttributes,
                               float paramAiDIfficultyMultiplier) {
    Data = std::move(opponentData);
    Owner().Name = Data->Name;
    auto* control = Owner().Get<CarValueControl>();
    const auto& difficulty = GameConfig::CupScoreConfig.LeagueDifficultyChangeValues;
    // Set before ChangeCarValues. With an empty table the control keeps the torque it has.
    if (!difficulty.empty()) control->AiMotorTorgue = difficulty.front().InitialValue * paramAiDIfficultyMultiplier;
    control->ChangeCarValues(ValuesOfCar(), paramAttributes);
    CompetitorData = StandingsRow(Owner().Name);
}

void OpponentAICar::SetStrategy(const AIStrategy& strategy, Drv_AICarController& driver, int layer) {
    // The driver keeps a pointer, so the strategy must outlive him.
    driver.AIStrategy = &strategy;
    driver.Avoidlayers = Physics::CollidingLayers(layer);
}

void OpponentAICar::OnStartRace() {
    if (drv()) drv()->SetCanControl(true);
}

}  // namespace vexa
