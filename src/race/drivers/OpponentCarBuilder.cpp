#include "race/drivers/OpponentCarBuilder.h"

#include <algorithm>

#include "career/CompetitorData.h"
#include "core/values/ReadConfig.h"
#include "progression/AiDifficultyCalculator.h"
#include "race/drivers/FieldShape.h"
#include "race/drivers/RivalPace.h"
#include "track/rules/KillCarWhenOffRoad.h"
#include "track/rules/KillCarWhenStuck.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/effects/OutOfTheWay.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

// Opponents are of four kinds:
// - Rivals in a race of the career. The game drives them.
// - People in an online race. Each drives in his own game, and his car here only follows. When he leaves the race, this
//   game drives on: LetGameDrive.
// - Bots in an online race. One game drives them for all others.
// - Ghosts, which repeat a recorded lap.
// A car that the game drives has a driver, the Drv_AICarController. His strategy says how he looks out for others, and
// how hard he races.

AttributeData operator*(AttributeData attributes, float factor) {
    const auto scaled = [factor](int value) { return static_cast<int>(static_cast<float>(value) * factor); };
    return {scaled(attributes.Speed), scaled(attributes.Acceleration), scaled(attributes.Handling),
            scaled(attributes.Boost)};
}

const std::vector<AIStrategy>& OpponentCarBuilder::AIStrategies() {
    static const std::vector<AIStrategy> strategies = [] {
        auto read = ReadConfig<std::vector<AIStrategy>>("ai-strategies");
        if (read.empty()) read.emplace_back();
        return read;
    }();
    return strategies;
}

// Makes any car but a ghost. A person's car gets no driver. `engineFactor` makes the engine stronger or weaker.
static OpponentAICar& MakeOpponent(std::shared_ptr<OpponentData> opponentData, int layer, AttributeData attributes,
                                   float engineFactor, bool isPerson) {
    Object& car = PlayableCarBuilder::MakeCar();  // a player's car: what only the player needs is removed below
    if (auto* keys = car.Get<Drv_KeyboardInputs>()) car.Remove(*keys);
    auto& controller = *car.Get<Drv_CarControllerV3>();
    if (!isPerson) car.GetOrAdd<Drv_AICarController>();
    controller.SetAIController(!isPerson);
    controller.IsPlayer = isPerson;
    controller.IsLocal = false;
    PlayableCarBuilder::ChangeWheelsControlIgnoreLayer(car, layer);
    auto& opponent = car.Add<OpponentAICar>();
    opponent.Initialize(std::move(opponentData), attributes, engineFactor);
    car.Add<OutOfTheWay>();
    if (auto* player = car.Get<PlayerCar>()) car.Remove(*player);
    car.SetLayer(layer, WithChildren);
    return opponent;
}

void OpponentCarBuilder::GiveStrategy(OpponentAICar& opponent, int layer) {
    Object& car = opponent.Owner();
    const std::vector<AIStrategy>& strategies = AIStrategies();
    const AIStrategy& strategy = strategies[static_cast<std::size_t>(strategyIndex++) % strategies.size()];
    if (car.Name.empty()) car.Name = "AI " + strategy.Name;
    opponent.SetStrategy(strategy, *car.Get<Drv_AICarController>(), layer);
}

OpponentAICar& OpponentCarBuilder::BuildAIOpponentCar(std::shared_ptr<OpponentData> opponentData, int layer,
                                                      float attributeChange) {
    const AttributeData attributes = opponentData->Build.GetBuildAttributes() * attributeChange;
    const float engineFactor = attributeChange;  // besides the attributes, the engine itself is changed by this factor
    OpponentAICar& opponent =
        MakeOpponent(std::move(opponentData), layer, attributes, engineFactor, /*isPerson=*/false);
    GiveStrategy(opponent, layer);
    return opponent;
}

OpponentAICar& OpponentCarBuilder::BuildMultiplayerOpponentCar(bool mayBeTakenOver,
                                                               std::shared_ptr<OpponentData> opponentData, int layer,
                                                               float attributeChange) {
    const bool isBot = opponentData->Bot;
    // Online, nobody's attributes change: only the engine of a bot gets stronger or weaker.
    const float engineFactor = isBot ? attributeChange : 1;
    const AttributeData attributes = opponentData->Build.GetBuildAttributes();
    OpponentAICar& opponent = MakeOpponent(std::move(opponentData), layer, attributes, engineFactor, !isBot);
    if (isBot) GiveStrategy(opponent, layer);
    if (mayBeTakenOver) {
        PutBackWhenLost(opponent);
        // Off while another game drives the car. They are switched on as soon as this game drives it.
        opponent.Owner().Get<KillCarWhenStuck>()->SetEnabled(false);
        opponent.Owner().Get<KillCarWhenOffRoad>()->SetEnabled(false);
    }
    return opponent;
}

int OpponentCarBuilder::LayerOf(int index) {
    constexpr int OwnLayers = 6;  // the layers Opponent1 to Opponent6
    return Physics::Layer("Opponent" + std::to_string(index % OwnLayers + 1));
}

void OpponentCarBuilder::BuildOpponentCars(RaceObject& race, int playersCarTrophies, float difficultyMultiplier,
                                           float pace) {
    race.BaseData.OpponentCars.clear();
    strategyIndex = 0;  // so the first opponent, who is the strongest, has the same strategy in each race
    int index = 0;
    for (const auto& opponent : race.BaseData.Opponents) {
        const float strength = AiDifficultyCalculator::OpponentFactor(index, playersCarTrophies, difficultyMultiplier);
        const int layer = LayerOf(index++);
        OpponentAICar& car = BuildAIOpponentCar(opponent, layer, strength);
        car.Owner().Get<Drv_AICarController>()->Pace = pace;
        PutBackWhenLost(car);
        race.BaseData.OpponentCars.push_back(&car);
    }
}

void OpponentCarBuilder::BuildRoomCars(RaceObject& race, float difficultyMultiplier) {
    race.BaseData.OpponentCars.clear();
    strategyIndex = 0;
    int index = 0;
    for (const auto& opponent : race.BaseData.Opponents) {
        const int layer = LayerOf(index++);
        constexpr bool MayBeTakenOver = true;
        OpponentAICar& car = BuildMultiplayerOpponentCar(MayBeTakenOver, opponent, layer, difficultyMultiplier);
        race.BaseData.OpponentCars.push_back(&car);
    }
}

void OpponentCarBuilder::LetGameDrive(OpponentAICar& car, Track& track) {
    Object& owner = car.Owner();
    owner.GetOrAdd<Drv_AICarController>();
    const bool wasPerson = !car.Data->Bot;
    if (wasPerson) GiveStrategy(car, owner.Layer());  // a bot has one already
    car.Data->Bot = true;
    car.drv()->SetAIController(true);
    car.drv()->IsPlayer = false;
    owner.Get<KillCarWhenStuck>()->SetEnabled(true);
    owner.Get<KillCarWhenOffRoad>()->SetEnabled(true);
    // Gives a new driver his route and his pace. A bot keeps those that he has got before the race.
    PrepareDrivers(track, {&car});
    auto& driver = *owner.Get<Drv_AICarController>();
    if (!driver.waypointsContainer) return;
    // The car is in the middle of a lap: it goes on to the point after the nearest one.
    const std::vector<Vector3> route = driver.waypointsContainer->waypointsPositions();
    const auto nearest =
        std::ranges::min_element(route, {}, [&](const Vector3& point) { return Distance(point, owner.Position()); });
    if (nearest != route.end())
        driver.currentWaypoint = static_cast<int>((nearest - route.begin() + 1)) % static_cast<int>(route.size());
}

void OpponentCarBuilder::PutBackWhenLost(CarBaseData& car) {
    car.Owner().GetOrAdd<KillCarWhenStuck>();
    car.Owner().GetOrAdd<KillCarWhenOffRoad>();
}

OpponentCar& OpponentCarBuilder::BuildGhostCar(std::shared_ptr<OpponentData> opponentInfo) {
    auto& ghost = Object::Create(opponentInfo->Name).Add<OpponentCar>();
    ghost.CompetitorData = std::make_shared<CompetitorData>(*opponentInfo);
    ghost.Data = std::move(opponentInfo);
    ghost.SetOpponentCarBody();
    auto& player = ghost.Owner().Add<GhostPlayer>();
    if (ghost.Data->GhostData) player.Load(*ghost.Data->GhostData);
    return ghost;
}

// The first opponent fights with the player, the others in pairs, so that places change all over the field.
static CarBaseData* RivalOf(std::size_t index, CarBaseData* player, const std::vector<Ref<OpponentCar>>& cars) {
    if (index == 0) return player;
    const bool isFirstOfPair = index % 2 == 1;
    const std::size_t partner = isFirstOfPair ? index + 1 : index - 1;
    if (partner < cars.size()) return cars[partner];
    return player;  // an opponent without a partner fights with the player, too
}

// The pace of the drivers in an online race: the same for all, from the mean tuning of their cars. So nobody is in
// front only because his car has better parts.
static float PaceOnline(const std::vector<Ref<OpponentCar>>& cars) {
    // The bots' cars are as strong as those of the best rivals in the career. So bots drive a little slower than their
    // cars' tuning allows.
    constexpr float RoomPace = 0.965f;
    float tunings = 0;
    int drivers = 0;
    for (const Ref<OpponentCar>& car : cars) {
        const auto* driver = car->Owner().Get<Drv_AICarController>();
        if (!driver) continue;
        tunings += driver->Tuning();
        ++drivers;
    }
    return drivers > 0 ? RoomPace * tunings / static_cast<float>(drivers) : 0;
}

void OpponentCarBuilder::PrepareDrivers(Track& track, const std::vector<Ref<OpponentCar>>& cars) {
    const auto routes = track.Owner().GetAllInChildren<Drv_AIWaypointsContainer>(InactiveToo);
    if (routes.empty()) return;
    const std::vector<float> paceOfDay = FieldShape::Draw(cars.size());  // as a share of each driver's usual pace
    const float paceOnline = PaceOnline(cars);
    const float paceForRoad = RivalPace::ForBendsOf(track);
    CarBaseData* player = World::Instance().FindFirst<PlayerCar>();
    std::size_t nextRoute = 0;
    for (std::size_t i = 0; i < cars.size(); ++i) {
        auto* driver = cars[i]->Owner().Get<Drv_AICarController>();
        if (!driver) continue;
        if (driver->Rival) continue;  // he was prepared before
        // On a hand-made track, BuildNavMeshes_Loft has already given the drivers their routes.
        if (!driver->waypointsContainer) driver->InitializeNavigation(track, routes[nextRoute++ % routes.size()]);
        const bool isCareer = driver->Pace > 0;  // only BuildOpponentCars sets it
        const float pace = isCareer ? driver->Pace : paceOnline;
        driver->MeetRival(RivalOf(i, player, cars), player, paceOfDay[i] * paceForRoad * pace);
    }
}

}  // namespace vexa
