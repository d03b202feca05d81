#include "trackeditor/states/TrackEditorController.h"

#include "career/CupManager.h"
#include "core/flow/MainController.h"
#include "core/sound/SoundManager.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "player/CatalogOpponents.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

static RegisterComponent<TrackEditorController> registered("TrackEditorController");

void TrackEditorController::Initialize(vexa::MainController& mainController) {
    BaseController::Initialize(mainController);
    ToEditTrackMode();
}

// Usually the main controller calls Initialize, which opens the editor. But a developer can open the editor's scene
// directly, without the rest of the game. Then there is no main controller, and the editor opens here.
void TrackEditorController::OnStart() {
    if (!vexa::MainController::Instance() && !GetActiveState()) ToEditTrackMode();
}

void TrackEditorController::ToEditTrackMode() {
    StateEditTrack->InitializeState([this] { ToPlayTrackMode(); }, [this] { ToMainMenu(); });
    SetActiveState(StateEditTrack);
}

std::shared_ptr<RaceObject> TrackEditorController::MakeRace(TrackData track) {
    RaceInfo info;
    info.TrackData = std::move(track);
    info.RaceType = RaceType::TrackTest;
    const auto own = PlayerData::Self->PlayerBuilds.ActiveBuild();
    const int mostParts = own ? static_cast<int>(own->Parts.size()) : 0;  // no rival brings more than the player
    for (const auto& player : GetOpponents(EnvironmentSettings::Active().CarsPerRace - 1, mostParts)) {
        auto rival = std::make_shared<OpponentData>(*player);
        rival->Bot = true;
        info.OpponentData->push_back(std::move(rival));
    }
    auto race = std::make_shared<RaceObject>(info);
    race->BaseData.LeagueId = CupManager::Instance().ActiveLeague->Id;
    race->ReturnScene = Gval::TrackEditorSceneName;
    race->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    return race;
}

void TrackEditorController::ToPlayTrackMode() {
    vexa::MainController* main = MainController;
    if (!main || !PlayerData::Self) return;  // the editor's scene was opened directly, see OnStart
    // After the test drive, the player finds the editor as he left it.
    StateEditTrack->KeepSession();
    main->ActiveRaceObject = MakeRace(StateEditTrack->Track()->Data);
    main->SwitchToRaceScene(main->ActiveRaceObject->BaseData.LeagueId);
}

void TrackEditorController::ToMainMenu() {
    if (vexa::MainController* main = MainController) main->SwitchToMenuScene();
}

}  // namespace vexa
