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

static constexpr float DropHeight = 2;  // metres above the road, from which cars settle by themselves

std::vector<CarBaseData*> CarsOf(const RaceObject& race) {
    std::vector<CarBaseData*> cars;
    if (PlayerCar* player = race.Player.PlayerCar) cars.push_back(player);
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars)
        if (car) cars.push_back(car);
    return cars;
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

// Makes the cars of the others, in the room's order, by which the game looks them up. The strength of bots follows from
// the room's average rating: they drive like the first opponent in a career race of a player with that rating.
static void BuildRoomCars(RaceObject& race) {
    constexpr int First = 0;
    const float difficulty = PlayerProgressionManager::Instance().Difficulty();
    const int rating = race.RaceInfo.AverageMatchMakingRating;
    OpponentCarBuilder::BuildRoomCars(race, AiDifficultyCalculator::OpponentFactor(First, rating, difficulty));
}

static void BuildOpponentCars(RaceObject& race) {
    // Their order decides how strong they are: the same in all races of a cup, else drawn by lot.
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

static void BuildGhosts(RaceObject& race) {
    race.BaseData.OpponentCars.clear();
    for (const auto& opponent : race.BaseData.Opponents)
        race.BaseData.OpponentCars.push_back(&OpponentCarBuilder::BuildGhostCar(opponent));
}

Routine BuildTrackOf(RaceObject& race) {
    Require(!race.BaseData.TrackInstance, "a race is set up once in a scene");
    const std::string& id = race.RaceInfo.TrackData.Id;
    const TrackAssetData* asset = MasterCatalog::TrackExists(id) ? &MasterCatalog::GetTrack(id) : nullptr;
    if (!asset && race.RaceInfo.TrackData.TrackSegmentDatas.empty()) LogError("No track asset found with id " + id);
    const TrackData& record = asset ? asset->Data() : race.RaceInfo.TrackData;
    TrackBuilder* builder = ThemeManager::Instance().InstantiateBuilderFor(record, ObjectMode::Play);
    if (!builder) throw std::runtime_error("the track " + id + " can't be built");
    builder->IsSeen = !Application::IsHeadless();
    Track& track = Track::CreateEmpty(record, *builder);
    co_await track.Build();
    if (!track.IsBuilt()) {
        track.Owner().Destroy();
        throw std::runtime_error("the track " + id + " can't be built");
    }
    // Drivers plan for the race's laps, not for those that the track has by itself.
    track.GetTrackData().Laps = race.BaseData.LapCount;
    race.BaseData.TrackInstance = &track;
}

static void PaintStartNumbers(const RaceObject& race) {
    int number = 0;
    for (const CarBaseData* car : CarsOf(race)) {
        const auto* control = car->Owner().Get<CarValueControl>();
        if (control && control->Values && control->InstantiatedCarChassis)
            CarModels::SetNumber(*control->InstantiatedCarChassis, *control->Values, number);
        ++number;
    }
}

static void PutTrackBelow(Object& parent, Track& track) {
    track.TrackBuilder->Owner().SetParent(&parent);
    track.Owner().SetParent(&parent);
}

static void PutAbove(Vector3 spot, CarBaseData& car, Quaternion heading, float height = DropHeight) {
    car.drv()->rigid().Teleport(spot + Vector3::Up * height, heading);
    car.Owner().SetActive(true);
}

// The player stands last, and the strongest opponent beside him: CarsOf names them first.
static void SetStartingPositions(RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    const std::vector<CarBaseData*> cars = CarsOf(race);
    if (grid.size() < cars.size())
        throw std::runtime_error("the grid of " + race.RaceInfo.TrackData.Id + " is too short");
    std::size_t slot = grid.size();
    for (CarBaseData* car : cars) {
        const Object& place = *grid[--slot];
        PutAbove(place.Position(), *car, place.Rotation());
    }
}

// Hot laps have no coins: they could be gathered lap after lap, for ever.
static void RemoveCoins(const Track& track) {
    for (RaceItemStack* coins : track.Owner().GetAllInChildren<RaceItemStack>(InactiveToo)) coins->Owner().Destroy();
}

// The player has the middle of the road to himself. The ghosts stand before him until they drive, left and right in
// turn.
static void SetStartingPositionsAmongGhosts(RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    if (grid.size() < 2) throw std::runtime_error("the grid of " + race.RaceInfo.TrackData.Id + " is too short");
    const Vector3 spot = (grid[0]->Position() + grid[1]->Position()) / 2;
    PutAbove(spot, *race.Player.PlayerCar, grid[0]->Rotation());
    const Vector3 forward = grid[0]->Forward(), right = grid[0]->Right();
    constexpr float Rows = 5.5f;    // metres from one ghost to the next, farther ahead
    float ahead = 7, aside = 2.4f;  // metres from the player to the next ghost
    for (const Ref<OpponentCar>& ghost : race.BaseData.OpponentCars) {
        const float height = CarModels::RideHeight(*ghost->Data->Build.Car->BaseCarValues());
        ghost->Owner().SetPlace(spot + forward * ahead + right * aside + Vector3::Up * height, grid[0]->Rotation());
        ahead += Rows;
        aside = -aside;
    }
}

// All games of a room place the cars alike. A car that is driven elsewhere doesn't settle, so each is put where it
// would come to rest.
static void SetStartingPositionsOfRoom(RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    const auto put = [&](CarBaseData& car, int slot, const CarValues& model) {
        const bool exists = slot >= 0 && slot < static_cast<int>(grid.size());  // the room's data may be damaged
        if (!exists) return;
        const Object& place = *grid[static_cast<std::size_t>(slot)];
        PutAbove(place.Position(), car, place.Rotation(), CarModels::RideHeight(model));
    };
    put(*race.Player.PlayerCar, race.Player.PlayerSlot, *race.Player.SelectedCar);
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars)
        put(*car, car->Data->StartingSlot, *car->Data->Build.Car->BaseCarValues());
}

// At once, so that nobody sees them drop.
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

void SetUpRace(RaceObject& race, Object* parent) {
    Require(CarsOf(race).empty(), "a race is set up once in a scene");
    const bool isOfRoom = race.BaseData.RaceType == RaceType::Multiplayer;
    const bool isAmongGhosts = race.BaseData.RaceType == RaceType::VexaEvent;
    if (!race.BaseData.TrackInstance) BuildTrackOf(race).RunAtOnce();
    Track& track = *race.BaseData.TrackInstance;
    BuildPlayerCar(race);
    Require(!isAmongGhosts || race.Player.PlayerCar, "ghosts race against a player");
    if (isAmongGhosts)
        BuildGhosts(race);
    else if (isOfRoom)
        BuildRoomCars(race);
    else
        BuildOpponentCars(race);
    PaintStartNumbers(race);
    if (parent) {
        for (CarBaseData* car : CarsOf(race)) car->Owner().SetParent(parent);
        PutTrackBelow(*parent, track);
    }
    track.TrackBuilder->MeetCars(track);  // what the track can only do once its cars are there
    if (isAmongGhosts) RemoveCoins(track);
    if (isAmongGhosts)
        SetStartingPositionsAmongGhosts(race);
    else if (isOfRoom)
        SetStartingPositionsOfRoom(race);
    else
        SetStartingPositions(race);
    if (!isAmongGhosts) OpponentCarBuilder::PrepareDrivers(track, race.BaseData.OpponentCars);
}

}  // namespace vexa
