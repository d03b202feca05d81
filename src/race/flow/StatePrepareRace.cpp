#include "race/flow/StatePrepareRace.h"

#include <algorithm>
#include <utility>

#include "core/sound/SoundBank.h"
#include "core/sound/SoundManager.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "gamedata/MasterCatalog.h"
#include "race/display/InRacePlayerInfoPanel.h"
#include "race/display/RaceCameraController.h"
#include "race/flow/ChampionshipPreRacePanel.h"
#include "race/rules/SetUpRace.h"
#include "vehicle/camera/CameraChoice.h"
#include "vehicle/camera/CameraEnviromentDetection.h"
#include "vehicle/drive/Drv_GroundMaterials.h"
#include "vehicle/drive/Drv_Settings.h"

namespace vexa {

static RegisterComponent<StatePrepareRace> registered("StatePrepareRace");
static RegisterComponent<StatePrepareRaceAI> ai("StatePrepareRaceAI");
static RegisterComponent<StatePrepareRaceHotLap> preparesHotLap("StatePrepareRaceHotLap");
static RegisterCall<&StatePrepareRace::OnClickContinue> continues("StatePrepareRace.OnClickContinue");

void StatePrepareRace::InitializeState(std::shared_ptr<RaceObject> race, RaceCallback onRacePrepared) {
    _race = std::move(race);
    _onRacePrepared = std::move(onRacePrepared);
}

// Asks for all sounds of a race, so that none has to be loaded while the race runs. AudioClip::Find loads a sound when
// it is asked for the first time, and the sound then stays loaded.
void StatePrepareRace::LoadSounds() {
    if (!SoundManager::SoundsEnabled()) return;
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
    LoadSounds();  // does nothing more if RaceController::Prepare has already loaded the sounds
    InitializeRaceData(*_race);
}

void StatePrepareRace::InitializeRaceData(RaceObject& race) {
    SetUpRace(race, &Owner());
    const std::string& track = race.RaceInfo.TrackData.Id;
    auto* camera = World::Instance().FindFirst<FollowCamera>(InactiveToo);
    if (camera && MasterCatalog::TrackExists(track)) SetTrackCameraSettings(*camera, MasterCatalog::GetTrack(track));
    ShowGrid();
    LowerCarsToRoad(race);
    MakeCarPanels();
    InitializePreRacePanel();
}

void StatePrepareRace::SetTrackCameraSettings(FollowCamera& camera, const TrackAssetData& trackAsset) {
    Vector3 angles = camera.Owner().LocalRotation().EulerAngles();
    angles.Y = trackAsset.CameraYRotation;
    camera.Owner().SetLocalRotation(Quaternion::Euler(angles));
    camera.Offset.X = trackAsset.CameraXOffSet;
    // The player may have chosen a nearer camera. But while the car stands, the view is narrow, and a near camera would
    // cut off the car's tail. So the camera comes nearer only as the car gets faster. The offsets along Z are negative,
    // because the camera is behind the car: the smaller one is farther away.
    const float wanted = trackAsset.CameraZOffSet * CameraChoice::DistanceFactor();
    camera.Offset.Z = std::min(wanted, trackAsset.CameraZOffSet);
    // From this speed on, in metres a second, the camera is at the wanted distance. A stretch below 0 brings it nearer.
    camera.StretchesTo = 28;
    camera.StretchPerSpeed = (camera.Offset.Z - wanted) / camera.StretchesTo;
    camera.ForwardFocus = {trackAsset.ForwardFocusLeft, trackAsset.ForwardFocusRight, trackAsset.ForwardFocusUp,
                           trackAsset.ForwardFocusDown};
    // When something hides the car, the camera moves aside. MyStart notes the place to which the camera then returns.
    if (auto* clearView = camera.Owner().Get<CameraEnviromentDetection>()) clearView->MyStart();
}

void StatePrepareRace::MakeCarPanels() {
    if (!CarPanelParent) return;
    for (CarBaseData* car : CarsOf(*_race)) {
        Object& panel = Make(CarPanel, CarPanelParent);
        auto& info = *panel.Get<InRacePlayerInfoPanel>();
        const bool isPlayer = dynamic_cast<PlayerCar*>(car);
        const auto* opponent = dynamic_cast<OpponentCar*>(car);
        if (_race->BaseData.RaceType == RaceType::VexaEvent)  // shows the drivers' event tiers instead of places
            info.Init(*car, isPlayer, opponent ? opponent->Data.get() : nullptr);
        else
            info.Init(*car, isPlayer);
        panel.SetActive(false);  // until the countdown
    }
}

void StatePrepareRace::ShowGrid() {
    SetCameraTargetCarIndex(0);  // the player's
    auto* cameras = World::Instance().FindFirst<RaceCameraController>(InactiveToo);
    if (!cameras) return;
    Drv_CarControllerV3& car = *_race->Player.PlayerCar->drv();
    cameras->Initialize(car, car.rigid().StepPosition());
    cameras->CinematicCamera->Owner().Parent()->SetRotation(car.rigid().StepRotation());
    const RaceCameraController::Action nothingAfterwards;
    cameras->ShowCinematicCamera(nothingAfterwards, /*isFade=*/false);
}

void StatePrepareRace::SetCameraTargetCarIndex(int index) {
    const std::vector<CarBaseData*> cars = CarsOf(*_race);
    auto* camera = World::Instance().FindFirst<FollowCamera>(InactiveToo);
    if (!camera) return;
    camera->Targets.clear();
    // After the last car, the index begins at the first one again.
    camera->AddTarget(cars[static_cast<std::size_t>(index) % cars.size()]->Owner());
    camera->Jump();
}

void StatePrepareRace::ToggleAutoPlay(bool on) { _race->Player.PlayerCar->drv()->SetAIController(on); }

void StatePrepareRace::ShowPreRacePanel(const std::string& panel) {
    Object* made = Instantiate(panel, InspPreRacePanelParent);
    preRacePanel = made->GetInChildren<PreRacePanelBase>(InactiveToo);
    preRacePanel->Initialize(_race, _onRacePrepared);
}

void StatePrepareRace::InitializePreRacePanel() {
    if (_race->BaseData.RaceType != RaceType::TrackTest) return ShowPreRacePanel(ChampionshipPreRacePanel);
    SetViewRootVisible(true);  // the panel of a track test is a part of the scene
    if (auto* panel = Owner().GetInChildren<TrackTestPreRacePanel>(InactiveToo))
        panel->Initialize(_race, _onRacePrepared);
}

void StatePrepareRace::SetUIOff() {
    if (preRacePanel) preRacePanel->Owner().Destroy();
    SetViewRootVisible(false);
}

void StatePrepareRaceAI::InitializeRaceData(RaceObject& race) {
    RaceInfo::Opponents& opponents = race.BaseData.Opponents;
    if (CreateDEBUGOpponents)
        for (std::size_t i = opponents.size(); i < DEBUG_OpponentSources.size(); ++i) {
            opponents.push_back(std::make_shared<OpponentData>());
            opponents.back()->Build = DEBUG_OpponentSources[i]->Build;
            opponents.back()->StartingSlot = static_cast<int>(i);
        }
    StatePrepareRace::InitializeRaceData(race);
}

void StatePrepareRaceHotLap::OnBackPressed() {
    if (State != StateActive) return;  // the start is under way
    if (const auto leave = std::exchange(OnLeave, {})) leave();
}

void StatePrepareRaceHotLap::ShowGrid() {
    StatePrepareRace::ShowGrid();
    const auto& grid = _race->BaseData.TrackInstance->StartPositions;
    const Vector3 player = (grid[0]->Position() + grid[1]->Position()) / 2;  // he starts in the middle of the road
    constexpr float Behind = 2;  // metres from him to the object that carries the camera
    if (auto* cameras = World::Instance().FindFirst<RaceCameraController>(InactiveToo))
        cameras->SetCinematicContainerPosition(player - grid[0]->Forward() * Behind);
}

}  // namespace vexa
