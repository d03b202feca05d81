#include "race/rules/SetUpRace.h"

#include <stdexcept>

#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "engine/base/Require.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "progression/PlayerProgressionManager.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "race/drivers/RivalPace.h"
#include "race/rules/GridPaints.h"
#include "race/rules/RaceCollectibles.h"
#include "track/land/ThemeManager.h"
#include "vehicle/assembly/CarValueControl.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/body/CarModels.h"

namespace vexa {

// The player's opponents are of three kinds:
// - rivals, whom the game drives, in races of the career;
// - the other members of a room, people and bots, in online races;
// - ghosts, which repeat recorded laps, in hot laps.
// The grid is the list of places at the start, from the first row to the last.

std::vector<CarBaseData*> CarsOf(const RaceObject& race) {
    std::vector<CarBaseData*> cars;
    if (PlayerCar* player = race.Player.PlayerCar) cars.push_back(player);
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars)
        if (car) cars.push_back(car);
    return cars;
}

Routine BuildTrackOf(RaceObject& race) {
    Require(!race.BaseData.TrackInstance, "a race is set up once in a scene");
    const std::string& id = race.RaceInfo.TrackData.Id;
    const std::string failure = "the track " + id + " can't be built";
    // A track that isn't the game's own was drawn by a player. The race brings it along.
    const TrackAssetData* asset = MasterCatalog::TrackExists(id) ? &MasterCatalog::GetTrack(id) : nullptr;
    if (!asset && race.RaceInfo.TrackData.TrackSegmentDatas.empty()) LogError("No track asset found with id " + id);
    const TrackData& record = asset ? asset->Data() : race.RaceInfo.TrackData;
    TrackBuilder* builder = ThemeManager::Instance().InstantiateBuilderFor(record, ObjectMode::Play);
    if (!builder) throw std::runtime_error(failure);
    builder->IsSeen = !Application::IsHeadless();
    Track& track = Track::CreateEmpty(record, *builder);
    co_await track.Build();
    if (!track.IsBuilt()) {
        track.Owner().Destroy();
        throw std::runtime_error(failure);
    }
    // The game's drivers read the number of laps from the track.
    track.GetTrackData().Laps = race.BaseData.LapCount;
    race.BaseData.TrackInstance = &track;
}

static void BuildPlayerCar(RaceObject& race) {
    const PlayerData* player = PlayerData::Self.get();
    if (!race.Player.SelectedCar && player) race.Player.SelectedCar = &player->PlayerBuilds.ActiveCar();
    if (!race.Player.SelectedCar) return;
    PlayerCar& car = PlayableCarBuilder::BuildPlayerCar(*race.Player.SelectedCar);
    race.Player.PlayerCar = &car;
    car.Owner().Name = player ? player->Profile.Name + " (YOU)" : "(YOU)";
    car.drv()->SetCanControl(false);
    OpponentCarBuilder::PutBackWhenLost(car);
}

static void BuildRivals(RaceObject& race) {
    // The first rival in the list becomes the strongest, the last one the weakest. Chance decides their order, unless
    // the same rivals shall be strong in all races of a cup.
    if (!race.BaseData.KeepsForm) Random::Shared().Shuffle(race.BaseData.Opponents);
    if (!PlayerData::Self) {
        constexpr int Trophies = 0;
        constexpr float Difficulty = 1;
        OpponentCarBuilder::BuildOpponentCars(race, Trophies, Difficulty, RivalPace::For(nullptr, Difficulty));
        return;
    }
    const PlayerData& player = *PlayerData::Self;
    std::vector<CarPartBuild*> rivals;
    for (const auto& opponent : race.BaseData.Opponents) rivals.push_back(&opponent->Build);
    KeepPaintsApart({player.PlayerBuilds.ActiveBuild().get()}, rivals);

    const float difficulty = PlayerProgressionManager::Instance().Difficulty();
    const float pace = RivalPace::For(&player, difficulty) * RivalPace::Against(player.PlayerBuilds.ActiveCar()) *
                       RivalPace::CorrectionOn(race.RaceInfo.TrackData.Id);
    OpponentCarBuilder::BuildOpponentCars(race, player.ActiveCarTrophies(), difficulty, pace);
}

static void BuildRoomCars(RaceObject& race) {
    // Every bot is as strong as the first rival of a career race.
    constexpr int FirstRival = 0;
    const int averageTrophies = race.RaceInfo.AverageMatchMakingRating;
    const float difficulty = PlayerProgressionManager::Instance().Difficulty();
    const float strength = AiDifficultyCalculator::OpponentFactor(FirstRival, averageTrophies, difficulty);
    OpponentCarBuilder::BuildRoomCars(race, strength);
}

static void BuildGhosts(RaceObject& race) {
    race.BaseData.OpponentCars.clear();
    for (const auto& opponent : race.BaseData.Opponents)
        race.BaseData.OpponentCars.push_back(&OpponentCarBuilder::BuildGhostCar(opponent));
}

// A car's start number follows from its place in the list of cars. But online each game lists its own player first, so
// the number follows from the car's place on the grid, which is the same in all games.
static void PaintStartNumbers(const RaceObject& race) {
    const bool isOnline = race.BaseData.RaceType == RaceType::Multiplayer;
    int placeInList = 0;
    for (const CarBaseData* car : CarsOf(race)) {
        const auto* control = car->Owner().Get<CarValueControl>();
        const auto* opponent = dynamic_cast<const OpponentCar*>(car);
        const int placeOnGrid = opponent ? opponent->Data->StartingSlot : race.Player.PlayerSlot;
        if (control && control->Values && control->InstantiatedCarChassis)
            CarModels::SetNumber(*control->InstantiatedCarChassis, *control->Values,
                                 isOnline ? placeOnGrid : placeInList);
        ++placeInList;
    }
}

// Makes the cars and the track children of `parent` in the scene's tree.
static void MoveInto(Object& parent, const RaceObject& race) {
    for (CarBaseData* car : CarsOf(race)) car->Owner().SetParent(&parent);
    Track& track = *race.BaseData.TrackInstance;
    track.TrackBuilder->Owner().SetParent(&parent);
    track.Owner().SetParent(&parent);
}

// Metres above the road at which a car hangs until it drops, or until LowerCarsToRoad puts it down.
static constexpr float DropHeight = 2;

static void PutAbove(Vector3 spot, float height, Quaternion heading, CarBaseData& car) {
    car.drv()->rigid().Teleport(spot + Vector3::Up * height, heading);
    car.Owner().SetActive(true);
}

// Fills the grid from behind: the player stands last, and the strongest rival beside him.
static void SetStartingPositions(const RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    const std::vector<CarBaseData*> cars = CarsOf(race);
    if (grid.size() < cars.size())
        throw std::runtime_error("the grid of " + race.RaceInfo.TrackData.Id + " is too short");
    std::size_t slot = grid.size();
    for (CarBaseData* car : cars) {
        --slot;
        PutAbove(grid[slot]->Position(), DropHeight, grid[slot]->Rotation(), *car);
    }
}

// The room gives each car its place on the grid. The cars are put straight onto their wheels: a car that another device
// drives wouldn't drop.
static void SetStartingPositionsOfRoom(const RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    const auto put = [&](CarBaseData& car, int slot, const CarValues& model) {
        const bool isOnGrid = slot >= 0 && slot < static_cast<int>(grid.size());
        if (!isOnGrid) return;  // the room's data is damaged
        const Object& place = *grid[static_cast<std::size_t>(slot)];
        PutAbove(place.Position(), CarModels::RideHeight(model), place.Rotation(), car);
    };
    put(*race.Player.PlayerCar, race.Player.PlayerSlot, *race.Player.SelectedCar);
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars)
        put(*car, car->Data->StartingSlot, *car->Data->Build.Car->BaseCarValues());
}

// The player's car stands in the middle of the road. The ghosts stand ahead of it, by turns on the right and the left.
static void SetStartingPositionsAmongGhosts(const RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    if (grid.size() < 2) throw std::runtime_error("the grid of " + race.RaceInfo.TrackData.Id + " is too short");
    const Vector3 spot = (grid[0]->Position() + grid[1]->Position()) / 2;
    const Quaternion heading = grid[0]->Rotation();
    PutAbove(spot, DropHeight, heading, *race.Player.PlayerCar);

    const Vector3 forward = grid[0]->Forward(), right = grid[0]->Right();
    constexpr float Step = 5.5f;    // metres from each ghost to the next one, along the road
    float ahead = 7, aside = 2.4f;  // metres from the player to the next ghost
    for (const Ref<OpponentCar>& ghost : race.BaseData.OpponentCars) {
        const float height = CarModels::RideHeight(*ghost->Data->Build.Car->BaseCarValues());
        ghost->Owner().SetPlace(spot + forward * ahead + right * aside + Vector3::Up * height, heading);
        ahead += Step;
        aside = -aside;
    }
}

// Hot laps have no coins: they could be gathered lap after lap, for ever.
static void RemoveCoins(const Track& track) {
    for (RaceItemStack* coins : track.Owner().GetAllInChildren<RaceItemStack>(InactiveToo)) coins->Owner().Destroy();
}

void SetUpRace(RaceObject& race, Object* parent) {
    Require(CarsOf(race).empty(), "a race is set up once in a scene");
    const bool isOnline = race.BaseData.RaceType == RaceType::Multiplayer;
    const bool hasGhosts = race.BaseData.RaceType == RaceType::VexaEvent;
    if (!race.BaseData.TrackInstance) BuildTrackOf(race).RunAtOnce();
    Track& track = *race.BaseData.TrackInstance;

    BuildPlayerCar(race);
    Require(!hasGhosts || race.Player.PlayerCar, "ghosts race against a player");
    if (hasGhosts)
        BuildGhosts(race);
    else if (isOnline)
        BuildRoomCars(race);
    else
        BuildRivals(race);
    PaintStartNumbers(race);
    if (parent) MoveInto(*parent, race);
    track.TrackBuilder->MeetCars(track);  // some steps of building a track need the cars

    if (hasGhosts) {
        RemoveCoins(track);
        SetStartingPositionsAmongGhosts(race);
        return;
    }
    if (isOnline)
        SetStartingPositionsOfRoom(race);
    else
        SetStartingPositions(race);
    OpponentCarBuilder::PrepareDrivers(track, race.BaseData.OpponentCars);
}

void LowerCarsToRoad(const RaceObject& race) {
    const LayerMask road = 1u << Physics::Layer("Track");
    for (const CarBaseData* car : CarsOf(race)) {
        const auto* control = car->Owner().Get<CarValueControl>();
        if (!car->drv() || !control || !control->Values) continue;
        Body& body = car->drv()->rigid();
        const Vector3 up = body.StepRotation() * Vector3::Up;
        const RayHit hit = Physics::Ray(body.StepPosition(), -up, 2 * DropHeight, road);
        if (hit) body.Teleport(hit.Point + up * CarModels::RideHeight(*control->Values), body.StepRotation());
    }
}

}  // namespace vexa
