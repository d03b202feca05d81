/*
 * Builds the visible body of a ghost and sets up the cars that really race. For a ghost,
 * SetOpponentCarBody needs Data to be set, and it fills the materials and wheels that fading and
 * wheel turning use later. Its movement is left to GhostPlayer. For a real car, Initialize stores
 * Data and hands engine force, looks and attributes to CarValueControl.
 */
#include "race/drivers/OpponentCar.h"

#include "backend/GameConfig.h"
#include "career/CompetitorData.h"
#include "vehicle/assembly/CarValueControl.h"
#include "vehicle/assembly/ParkedCar.h"
#include "vehicle/body/CarModels.h"

namespace vexa {

void OpponentCar::SetOpponentCarBody() {
    const InventoryCarData& car = *Data->Build.Car;
    const CarValues& values = *car.BaseCarValues();
    constexpr bool IsGhost = true;
    Object& body = ParkCar(values, &Owner(), car.Look(), IsGhost);
    body.SetLocalPosition({0, -CarModels::RideHeight(values), 0});
    // This paint may have any colour. It is called "red" because it goes where the picture of the car's skin is red.
    const Color mainPaint = values.CarColorRed;
    _ghostMaterials = {TurnIntoGhost(body, mainPaint)};
    for (Object* part : body.Children())
        if (part->Name == "Wheel") _wheels.push_back(part);
}

void OpponentCar::SetGhostFade(Vector3 playerPosition) {
    if (auto* ghost = Owner().Get<GhostPlayer>())
        ghost->SetFade(Distance(playerPosition, Owner().Position()), _ghostMaterials);
}

void OpponentCar::OnStartRace() {
    if (auto* ghost = Owner().Get<GhostPlayer>(); ghost && Data->GhostData)
        ghost->StartPlaying(*Data->GhostData, Owner());
}

void OpponentCar::OnFrame() {
    const Vector3 position = Owner().Position();
    // Only movement along the car's forward direction counts: sliding sideways turns no wheel, and
    // rolling back gives a negative distance.
    const float rolled = Dot(position - std::exchange(_lastPosition, position), Owner().Forward());
    for (const Ref<Object>& wheel : _wheels) {
        const float radius = wheel->LocalPosition().Y;  // the middle of a wheel lies that high above the ground
        // Distance divided by radius is an angle in radians: 0.6 m on a radius of 0.3 m gives 2,
        // about 115 degrees.
        wheel->SetLocalRotation(wheel->LocalRotation() * Quaternion::Euler(rolled / radius * RadiansToDegrees, 0, 0));
    }
}

void OpponentAICar::Initialize(std::shared_ptr<OpponentData> opponentData, AttributeData attributes,
                               float engineFactor) {
    // The move leaves opponentData empty, so everything below reads Data.
    Data = std::move(opponentData);
    Owner().Name = Data->Name;
    auto* control = Owner().Get<CarValueControl>();
    // The configuration has a single entry, which holds for all leagues.
    const auto& difficulties = GameConfig::CupScoreConfig.LeagueDifficultyChangeValues;
    if (!difficulties.empty()) control->AiMotorTorgue = difficulties.front().InitialValue * engineFactor;
    control->DriversAvatar = Data->Avatar;
    const InventoryCarData& car = *Data->Build.Car;
    control->ChangeCarValues(*car.BaseCarValues(), car.Look(), attributes);
    CompetitorData = std::make_shared<vexa::CompetitorData>(*Data);
}

void OpponentAICar::SetStrategy(const AIStrategy& strategy, Drv_AICarController& driver, int layer) {
    // The driver gets the strategy's address, so the strategy must outlive him.
    driver.AIStrategy = &strategy;
    driver.Avoidlayers = Physics::CollidingLayers(layer);
}

// Replaces the ghost's start without calling it, so no recording is played here.
void OpponentAICar::OnStartRace() {
    if (drv()) drv()->SetCanControl(true);
}

}  // namespace vexa
