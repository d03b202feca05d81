#include "race/flow/StatePrepareRace.h"

#include "career/CompetitorData.h"
#include "core/sound/SoundBank.h"
#include "core/sound/SoundManager.h"
#include "engine/base/Random.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/scene/Call.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "progression/PlayerProgressionManager.h"
#include "race/display/InRacePlayerInfoPanel.h"
#include "race/display/RaceCameraController.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "race/rules/RaceCollectibles.h"
#include "track/land/ThemeManager.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/body/CarModels.h"
#include "vehicle/camera/CameraEnviromentDetection.h"
#include "vehicle/drive/Drv_GroundMaterials.h"
#include "vehicle/drive/Drv_Settings.h"

namespace vexa {

static RegisterComponent<StatePrepareRace> registered("StatePrepareRace");
static RegisterComponent<StatePrepareRaceAI> ai("StatePrepareRaceAI");
static RegisterComponent<StatePrepareRaceHotLap> hotLap("StatePrepareRaceHotLap");
static RegisterCall<&StatePrepareRace::OnClickContinue> continues("StatePrepareRace.OnClickContinue");

static constexpr float DropHeight = 2;

void StatePrepareRace::InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRacePrepared) {
    _race = std::move(race);
    _onRacePrepared = std::move(onRacePrepared);
}

// What may be heard in a race is looked up now: nobody minds here, and on the road it would cost a frame.
static void FindSounds() {
    const SoundBank* bank = SoundBank::Instance();
    if (bank)
        for (const std::string& clip : bank->Audio) AudioClip::Find(clip);
    for (const std::string& clip : Drv_Settings::Instance().crashClips) AudioClip::Find(clip);
    for (const GroundMaterialFrictions& ground : Drv_GroundMaterials::Instance().frictions)
        for (const std::string& clip : {ground.TireSound, ground.TireSkidSound})
            if (!clip.empty()) AudioClip::Find(clip);
}

void StatePrepareRace::OnStateActivated() {
    Owner().SetActive(true);
    if (SoundManager::SoundsEnabled()) FindSounds();
    InitializeRaceData(*_race);
}

void StatePrepareRace::InitializeRaceData(RaceObject& race) {
    BuildPlayerCar(race);
    BuildOpponentCars(race);
    BuildTrack(race);
    SetStartingPositions(race);
    InitializePreRacePanel();
}

void StatePrepareRace::BuildPlayerCar(RaceObject& race) {
    if (!race.Player.SelectedCar) race.Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    PlayerCar& car = PlayableCarBuilder::BuildPlayerCar(*race.Player.SelectedCar);
    race.Player.PlayerCar = &car;
    car.Owner().SetParent(&Owner());
    car.Owner().Name = PlayerData::Self->Profile.Name + " (YOU)";
    car.drv()->SetCanControl(false);
    OpponentCarBuilder::PutBackWhenLost(car);
}

void StatePrepareRace::BuildTrack(RaceObject& race) {
    const std::string& id = race.RaceInfo.TrackData.Id;
    const TrackAssetData* asset = MasterCatalog::TrackExists(id) ? &MasterCatalog::GetTrack(id) : nullptr;
    if (!asset) LogError("No track asset found with id " + id);
    const TrackData& record = asset ? asset->Data() : race.RaceInfo.TrackData;
    TrackBuilder* builder = ThemeManager::Instance().InstantiateBuilderFor(record, ObjectMode::Play);
    Track* track = builder ? Track::CreateTrack(record, *builder) : nullptr;
    if (!track) throw std::runtime_error("the track " + id + " can't be built");
    builder->Owner().SetParent(&Owner());
    track->Owner().SetParent(&Owner());
    race.BaseData.TrackInstance = track;
    auto* camera = World::Instance().FindFirst<FollowCamera>(true);
    if (asset && camera) SetTrackCameraSettings(*camera, *asset);
}

void StatePrepareRace::SetTrackCameraSettings(FollowCamera& camera, const TrackAssetData& trackAsset) {
    Vector3 angles = camera.Owner().LocalRotation().EulerAngles();
    angles.Y = trackAsset.CameraYRotation;
    camera.Owner().SetLocalRotation(Quaternion::Euler(angles));
    camera.Offset.X = trackAsset.CameraXOffSet;
    camera.Offset.Z = trackAsset.CameraZOffSet;
    camera.ForwardFocus = {trackAsset.ForwardFocusLeft, trackAsset.ForwardFocusRight, trackAsset.ForwardFocusUp,
                           trackAsset.ForwardFocusDown};
    if (auto* clearView = camera.Owner().Get<CameraEnviromentDetection>()) clearView->MyStart();
}

std::vector<CarBaseData*> StatePrepareRace::GetActiveCars() const {
    std::vector<CarBaseData*> cars{_race->Player.PlayerCar};
    for (const Ref<OpponentCar>& car : _race->BaseData.OpponentCars) cars.push_back(car);
    return cars;
}

void StatePrepareRace::PutOnGrid(CarBaseData& car, const Object& place) {
    car.drv()->rigid().Teleport(place.Position() + Vector3::Up * DropHeight, place.Rotation());
    car.Owner().SetActive(true);
}

void StatePrepareRace::SetStartingPositions(RaceObject& race) {
    const auto& grid = race.BaseData.TrackInstance->StartPositions;
    std::size_t slot = grid.size();
    for (CarBaseData* car : GetActiveCars()) {
        if (slot == 0) throw std::runtime_error("the grid of " + race.RaceInfo.TrackData.Id + " is too short");
        PutOnGrid(*car, *grid[--slot]);
    }
    ShowGrid();
    MakeCarPanels();
}

void StatePrepareRace::MakeCarPanels() {
    if (!CarPanelParent) return;
    for (CarBaseData* car : GetActiveCars()) {
        Object& panel = *Instantiate(CarPanel, CarPanelParent);
        auto& info = *panel.Get<InRacePlayerInfoPanel>();
        if (_race->BaseData.RaceType != RaceType::VexaEvent)
            info.Init(*car, dynamic_cast<PlayerCar*>(car));
        else if (const auto* ghost = dynamic_cast<OpponentCar*>(car))
            info.Init(*car, false, ghost->Data.get());
        else
            info.Init(*car, true, nullptr);
        panel.SetActive(false);
    }
}

void StatePrepareRace::ShowGrid() {
    SetCameraTargetCarIndex(0);
    const std::vector<CarBaseData*> cars = GetActiveCars();
    const CarBaseData& shown = *cars[static_cast<std::size_t>(_cameraFollowCarIndex) % cars.size()];
    auto* cameras = World::Instance().FindFirst<RaceCameraController>(true);
    if (!cameras) return;
    cameras->Initialize(*_race->Player.PlayerCar->drv(), shown.drv()->rigid().StepPosition());
    cameras->CinematicCamera->Owner().Parent()->SetRotation(shown.drv()->rigid().StepRotation());
    cameras->ShowCinematicCamera({}, false);
}

void StatePrepareRace::SetCameraTargetCarIndex(int index) {
    const std::vector<CarBaseData*> cars = GetActiveCars();
    auto* camera = World::Instance().FindFirst<FollowCamera>(true);
    if (!camera) return;
    camera->Targets.clear();
    camera->AddTarget(cars[static_cast<std::size_t>(index) % cars.size()]->Owner());
    camera->Jump();
}

void StatePrepareRace::ToggleAutoPlay(bool on) { _race->Player.PlayerCar->drv()->SetAIController(on); }

void StatePrepareRace::ShowPreRacePanel(const std::string& panel) {
    Object* made = Instantiate(panel, InspPreRacePanelParent);
    preRacePanel = made->GetInChildren<PreRacePanelBase>(true);
    preRacePanel->Initialize(_race, _onRacePrepared);
}

void StatePrepareRace::InitializePreRacePanel() {
    if (_race->BaseData.RaceType == RaceType::TrackTest)
        SetViewRootVisible(true);
    else
        ShowPreRacePanel(ChampionshipPreRacePanel);
}

void StatePrepareRace::SetUIOff() {
    if (preRacePanel) preRacePanel->Owner().Destroy();
    SetViewRootVisible(false);
}

void StatePrepareRaceAI::InitializeRaceData(RaceObject& race) {
    StatePrepareRace::InitializeRaceData(race);
    OpponentCarBuilder::GiveRoutes(*race.BaseData.TrackInstance, race.BaseData.OpponentCars);
}

static int TrophiesOfActiveCar() {
    const PlayerData& player = *PlayerData::Self;
    const auto card = player.Inventory.GetCardIfItExists(player.PlayerBuilds.ActiveCar().Id);
    const auto* car = dynamic_cast<const InventoryCarData*>(card.get());
    return car ? car->Trophies : 0;
}

void StatePrepareRaceAI::BuildOpponentCars(RaceObject& race) {
    RaceInfo::Opponents& opponents = race.BaseData.Opponents;
    if (CreateDEBUGOpponents)
        for (std::size_t i = opponents.size(); i < DEBUG_OpponentSources.size(); ++i) {
            opponents.push_back(std::make_shared<OpponentData>());
            opponents.back()->Build = DEBUG_OpponentSources[i]->Build;
            opponents.back()->StartingSlot = static_cast<int>(i);
        }
    Random::Shared().Shuffle(opponents);

    PlayerProgressionManager& progression = PlayerProgressionManager::Instance();
    const LeagueProgressDTO* league = progression.GetLeagueProgression(race.BaseData.LeagueId);
    const float difficulty = progression.AiDifficultyCalc.DifficultyMultiplier(league ? league->CurrentStreak : 0);
    OpponentCarBuilder::BuildOpponentCars(race, TrophiesOfActiveCar(), difficulty);
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars) car->Owner().SetParent(&Owner());
}

void StatePrepareRaceHotLap::BuildOpponentCars(RaceObject& race) {
    race.BaseData.OpponentCars.clear();
    for (const auto& opponent : race.BaseData.Opponents) {
        OpponentCar& ghost = OpponentCarBuilder::BuildGhostCar(opponent);
        ghost.Owner().SetParent(&Owner());
        race.BaseData.OpponentCars.push_back(&ghost);
    }
}

// The player has the middle of the road to himself; the ghosts stand before him until they drive.
void StatePrepareRaceHotLap::SetStartingPositions(RaceObject& race) {
    Track& track = *race.BaseData.TrackInstance;
    // Coins belong to races, where every lap costs a place: here they could be gathered for ever.
    for (RaceItemStack* coins : track.Owner().GetAllInChildren<RaceItemStack>(true)) coins->Owner().Destroy();
    const auto& grid = track.StartPositions;
    if (grid.size() < 2) throw std::runtime_error("the grid of " + race.RaceInfo.TrackData.Id + " is too short");
    const Vector3 spot = (grid[0]->Position() + grid[1]->Position()) / 2;
    race.Player.PlayerCar->drv()->rigid().Teleport(spot + Vector3::Up * DropHeight, grid[0]->Rotation());
    race.Player.PlayerCar->Owner().SetActive(true);
    const Vector3 forward = grid[0]->Forward(), right = grid[0]->Right();
    float ahead = 7, aside = 2.4f;
    for (const Ref<OpponentCar>& ghost : race.BaseData.OpponentCars) {
        const float height = CarModels::RideHeight(*ghost->Data->Build.Car->BaseCarValues());
        ghost->Owner().SetPlace(spot + forward * ahead + right * aside + Vector3::Up * height, grid[0]->Rotation());
        ahead += 5.5f;
        aside = -aside;
    }
    ShowGrid();
    if (auto* cameras = World::Instance().FindFirst<RaceCameraController>(true))
        cameras->SetCinematicContainerPosition(spot - forward * 2);
    MakeCarPanels();
}

}  // namespace vexa
