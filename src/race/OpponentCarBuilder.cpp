/*
 * Builds the cars of a race's opponents, and ghosts. An opponent's car starts as a playable one,
 * loses what belongs to a player and gets a driver, scaled attributes, a strategy and a collision
 * layer. GiveRoutes comes after that, because a driver's navigation already reads his strategy.
 */
#include "race/OpponentCarBuilder.h"

#include "career/CompetitorData.h"
#include "engine/Files.h"
#include "progression/AiDifficultyCalculator.h"
#include "track/KillCarWhenOffRoad.h"
#include "track/KillCarWhenStuck.h"
#include "vehicle/Drv_KeyboardInputs.h"
#include "vehicle/PlayableCarBuilder.h"

namespace vexa {

AttributeData operator*(AttributeData attributes, float factor) {
    // The cast drops the fraction: 55 times 0.9 is 49.5 and becomes 49.
    const auto scaled = [factor](int value) { return static_cast<int>(static_cast<float>(value) * factor); };
    return {scaled(attributes.Speed), scaled(attributes.Acceleration), scaled(attributes.Handling),
            scaled(attributes.Boost)};
}

const std::vector<AIStrategy>& OpponentCarBuilder::AIStrategies() {
    // Read at the first call and kept until the program ends, so drivers may hold pointers to the
    // elements.
    static const std::vector<AIStrategy> strategies = [] {
        const std::filesystem::path file = Files::Content() / "config/ai-strategies.json";
        Problems problems;
        auto read = FromJson<std::vector<AIStrategy>>(Files::ReadJson(file), &problems);
        for (const std::string& problem : problems) LogError(file.string() + ": " + problem);
        // There must be at least one strategy, since the builder takes the remainder by their
        // number.
        if (read.empty()) read.emplace_back();
        return read;
    }();
    return strategies;
}

OpponentAICar& OpponentCarBuilder::BuildAIOpponentCar(std::shared_ptr<OpponentData> opponentData, int layer,
                                                      float attributeChange) {
    Object& car = PlayableCarBuilder::MakeCar();
    // Otherwise the player's keys would drive this car as well.
    if (auto* keys = car.Get<Drv_KeyboardInputs>()) car.Remove(*keys);
    auto& controller = *car.Get<Drv_CarControllerV3>();
    auto& driver = car.GetOrAdd<Drv_AICarController>();
    controller.SetAIController(true);
    controller.IsPlayer = false;
    PlayableCarBuilder::ChangeWheelsControlIgnoreLayer(car, layer);

    // Worked out before opponentData is moved away below.
    const AttributeData attributes = opponentData->Build.GetBuildAttributes(1.0) * attributeChange;
    auto& opponent = car.Add<OpponentAICar>();
    opponent.Initialize(std::move(opponentData), attributes, attributeChange);
    if (auto* player = car.Get<PlayerCar>()) car.Remove(*player);

    const std::vector<AIStrategy>& strategies = AIStrategies();
    // Strategies go round from car to car: with three of them, the fourth car gets the same one as
    // the first.
    const AIStrategy& strategy = strategies[static_cast<std::size_t>(strategyIndex++) % strategies.size()];
    if (car.Name.empty()) car.Name = "AI " + strategy.Name;
    car.SetLayer(layer, true);
    // The layer given here must be the car's own, as it decides what the driver avoids.
    opponent.SetStrategy(strategy, driver, layer);
    return opponent;
}

void OpponentCarBuilder::BuildOpponentCars(RaceObject& race, int playersCarTrophies, float difficultyMultiplier) {
    constexpr int OwnLayers = 6;  // wheels leave out the layer of their own car
    race.BaseData.OpponentCars.clear();
    int index = 0;
    for (const auto& opponent : race.BaseData.Opponents) {
        // Depends on the place in the list, so the order of Opponents matters for their strength.
        const float strength = AiDifficultyCalculator::OpponentFactor(index, playersCarTrophies, difficultyMultiplier);
        // Indices 0 to 5 give Opponent1 to Opponent6, and index 6 gives Opponent1 again. From
        // seven opponents on, some share a layer.
        const int layer = Physics::Layer("Opponent" + std::to_string(index % OwnLayers + 1));
        OpponentAICar& car = BuildAIOpponentCar(opponent, layer, strength);
        // Takes the place of the standings row that Initialize has looked up.
        car.CompetitorData = std::make_shared<CompetitorData>(*opponent);
        PutBackWhenLost(car);
        race.BaseData.OpponentCars.push_back(&car);
        ++index;
    }
}

void OpponentCarBuilder::PutBackWhenLost(CarBaseData& car) {
    // GetOrAdd keeps a car from getting a second watcher if this is called again.
    car.Owner().GetOrAdd<KillCarWhenStuck>();
    car.Owner().GetOrAdd<KillCarWhenOffRoad>();
}

OpponentCar& OpponentCarBuilder::BuildGhostCar(std::shared_ptr<OpponentData> opponentInfo) {
    auto& ghost = Object::Create(opponentInfo->Name).Add<OpponentCar>();
    // Copied from the info before the next line moves the pointer away.
    ghost.CompetitorData = std::make_shared<CompetitorData>(*opponentInfo);
    ghost.Data = std::move(opponentInfo);
    ghost.SetOpponentCarBody();
    return ghost;
}

void OpponentCarBuilder::GiveRoutes(Track& track, const std::vector<Ref<OpponentCar>>& cars) {
    const auto routes = track.Owner().GetAllInChildren<Drv_AIWaypointsContainer>(true);
    // Without routes the remainder below would divide by zero.
    if (routes.empty()) return;
    std::size_t next = 0;
    // Cars without a driver, and drivers who already have a route, are passed over and use up no
    // turn. With two routes, five new drivers get 0, 1, 0, 1, 0.
    for (OpponentCar* car : cars)
        if (auto* driver = car->Owner().Get<Drv_AICarController>(); driver && !driver->waypointsContainer)
            driver->InitializeNavigation(track, routes[next++ % routes.size()]);
}

}  // namespace vexa
