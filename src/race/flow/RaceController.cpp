#include "race/flow/RaceController.h"

#include <stdexcept>

#include "career/CupManager.h"
#include "career/events/EventTickets.h"
#include "core/flow/MainController.h"
#include "core/ports/Ads.h"
#include "core/ports/OnlinePlay.h"
#include "core/sound/SoundManager.h"
#include "core/values/Gval.h"
#include "core/values/Settings.h"
#include "engine/graphics/FollowCamera.h"
#include "engine/graphics/effects/PostEffects.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "race/display/InRacePlayerInfoPanel.h"
#include "race/drivers/OpponentCarBuilder.h"
#include "race/rules/SetUpRace.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/body/CarMeshes.h"

// A race goes through four states: the grid (StatePrepareRace), the lights (StateCountdown), the drive (StateRace) and
// the results (StateAfterRace). Each state calls back when it is over. MainController loads the scene for the race, and
// leads from it to the next one or to the menu.
namespace vexa {

static RegisterComponent<RaceController> registered("RaceController");

Routine RaceController::Prepare(vexa::MainController& mainController) {
    const std::shared_ptr<RaceObject> race = mainController.ActiveRaceObject;
    co_await BuildTrackOf(*race);
    // The first car takes longest to make, because its files are read. So a car is made and removed here, while a
    // curtain still covers the screen.
    PlayableCarBuilder::MakeCar().DestroyNow();
    co_await NextFrame();
    // The first car of each model takes long, too, so each of them gets a frame of its own.
    for (const auto& opponent : race->BaseData.Opponents) {
        if (CarMeshes::AreMadeForRaces(*opponent->Build.Car->BaseCarValues())) continue;
        OpponentCarBuilder::BuildGhostCar(opponent).Owner().DestroyNow();
        co_await NextFrame();
    }
    vexa::StatePrepareRace::LoadSounds();
    co_await NextFrame();
}

void RaceController::Initialize(vexa::MainController& mainController) {
    BaseController::Initialize(mainController);
    constexpr bool Loops = true;
    _gridSound = SoundManager::PlayUISound("GAME_race_start_loop", Loops);
    ActiveRaceObject = mainController.ActiveRaceObject;
    ActiveRaceObject->Results = {};  // the race may have been driven before
    ChooseStates();
    SetPostEffects();
    PrepareRace();
}

// The scene brings states for all types of races.
void RaceController::ChooseStates() {
    const auto use = [this](vexa::StatePrepareRace* prepare, vexa::StateRace* race) {
        if (prepare) StatePrepareRace = prepare;
        if (race) StateRace = race;
    };
    switch (ActiveRaceObject->BaseData.RaceType) {
        case RaceType::Championship:
        case RaceType::TrackTest:
            use(StatePrepareAIRace, StateRaceAI);
            break;
        case RaceType::VexaEvent:
            use(StatePrepareGhostRace, StateRaceGhost);
            break;
        case RaceType::Multiplayer:
            use(StatePrepareMultiplayerRace, StateRaceAI);
            break;
        default:
            break;
    }
    // The display's buttons look for a race state, so only the one in use may stay.
    for (vexa::StateRace* race : std::initializer_list<vexa::StateRace*>{StateRaceAI, StateRaceGhost})
        if (race && race != StateRace) race->Owner().Remove(*race);
}

void RaceController::SetPostEffects() {
    // On a slow machine, PostEffects sets AreWanted to false. Once the player has chosen his graphics, AreWanted stays
    // true, and only his choice switches the effects on or off.
    const bool wasChosen = Settings::HIGHQUALITYGRAPHICS.WasChosen();
    PostEffects::IsAutomatic = !wasChosen;
    if (wasChosen) PostEffects::AreWanted = true;
    for (PostEffects* effect : World::Instance().FindAll<PostEffects>(InactiveToo))
        effect->SetEnabled(Settings::HIGHQUALITYGRAPHICS.IsOn());
}

void RaceController::PrepareRace() {
    StatePrepareRace->InitializeState(ActiveRaceObject, [this](const std::shared_ptr<RaceObject>& race) {
        ActiveRaceObject = race;
        StatePrepareRace->EndState();
        CountRaceAsStarted();
        StartCountdown();
    });
    if (auto* hotLaps = dynamic_cast<StatePrepareRaceHotLap*>(StatePrepareRace.Get()))
        hotLaps->OnLeave = IfAlive(&RaceController::ToMainMenu);
    SetActiveState(StatePrepareRace);
    StatsManager::Instance().Count(StatIds::GAMES_PLAYED);  // the races since the game was opened
    StatsManager::Instance().Count(StatIds::RACE_COUNT);    // all races ever
    if (PlayerData::Self) ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

// The scene's buttons still work while the curtain closes, but a restart has destroyed this controller by then.
std::function<void()> RaceController::IfAlive(void (RaceController::*step)()) {
    return [self = Ref<RaceController>(this), step] {
        if (self) (self.Get()->*step)();
    };
}

void RaceController::CountRaceAsStarted() const {
    StatsManager& stats = StatsManager::Instance();
    const RaceType type = ActiveRaceObject->BaseData.RaceType;
    if (type == RaceType::VexaEvent) {
        stats.Count(StatIds::DAILY_RACE_EVENT_RACES_STARTED);
        // The player has paid with a ticket in the menu. From now on, the menu won't give it back.
        EventTickets::Use();
    }
    if (type != RaceType::Championship) return;
    LeagueStat league(CupManager::Instance().ActiveLeague->StatId);
    league.RacesStarted = 1;
    stats.UpdateStat(league);  // adds it to the races that were counted before
    CarStat car(PlayerData::Self->PlayerBuilds.ActiveCar().StatId);
    car.RacesStarted = 1;
    stats.UpdateStat(car);
}

void RaceController::StartCountdown() {
    const auto whileFaded = [this] {
        StateCountdown->InitializeState([this] { StartRace(); });
        SetInfoPanels();
        StatePrepareRace->SetUIOff();
    };
    const auto whenClear = [this] {
        SetActiveState(StateCountdown);
        if (StateRace->ControlView) StateRace->ControlView->SetActive(true);
    };
    CameraControl->ShowRaceCamera(whenClear, whileFaded);
    for (InRacePlayerInfoPanel* panel : World::Instance().FindAll<InRacePlayerInfoPanel>(InactiveToo))
        if (panel->IsLocal) panel->MoveArrow();  // the arrow above the player's car comes down to it
    // SetClipVolume lets the grid's sound fade out over two seconds. Without that call, the sound would end at once.
    SoundManager::SetClipVolume("GAME_race_start_loop");
    EndGridSound();
}

void RaceController::EndGridSound() {
    if (Audio* sound = SoundManager::GetUISoundAudio(_gridSound)) sound->Stop();
}

void RaceController::SetInfoPanels() {
    for (InRacePlayerInfoPanel* panel : World::Instance().FindAll<InRacePlayerInfoPanel>(InactiveToo))
        panel->Owner().SetActive(true);
}

void RaceController::StartRace() {
    // StateRace passes the race to its callbacks. The functions of this class don't need it, so it is left out here.
    const auto callbackFor = [this](void (RaceController::*step)()) {
        return [callStep = IfAlive(step)](const std::shared_ptr<RaceObject>&) { callStep(); };
    };
    StateRace->InitializeState(ActiveRaceObject, callbackFor(&RaceController::AfterRace),
                               callbackFor(&RaceController::ToMainMenu), callbackFor(&RaceController::RestartRace));
    SetActiveState(StateRace);
    // If the player has left the game's window during the lights, the race is paused at once.
    if (!_isWatched) StateRace->OnFocused(false);
}

void RaceController::AfterRace() {
    if (!ActiveRaceObject->Results.LapTimes) throw std::logic_error("No RaceResult in ActiveRace");
    StateAfterRace->InitializeState(ActiveRaceObject, IfAlive(&RaceController::RestartRace),
                                    IfAlive(&RaceController::ToMainMenu), IfAlive(&RaceController::ToNextRace));
    SetActiveState(StateAfterRace);
}

// From here on: the ways out of the scene.

void RaceController::RestartRace() {
    vexa::MainController& main = *MainController;
    Owner().Destroy();
    main.SwitchToRaceScene(main.ActiveRaceObject->BaseData.LeagueId);
}

void RaceController::ToNextRace() {
    Owner().Destroy();
    CupManager::Instance().StartRace();
}

void RaceController::ToMainMenu() {
    Ask<OnlinePlay>().LeaveRoom();
    EndGridSound();
    const std::shared_ptr<CupData>& cup = CupManager::Instance().ActiveCupData;
    const RaceType type = ActiveRaceObject->BaseData.RaceType;
    const bool mayShowCommercials = type != RaceType::VexaEvent && type != RaceType::TrackTest;
    // Between two cups, ActiveCupData is already the next one, with its single race. A new player's first cup has
    // several races, of which one may remain, too. But new players get no commercial breaks.
    const bool isBetweenCups = GetActiveState() == StateAfterRace && cup && cup->RemainingRaceIDs.size() == 1;
    // The race ends first, so that nothing pauses it while the curtain closes.
    if (GetActiveState() == StateRace) EndActiveState();
    SceneTransitions curtain = SceneTransitions::ToMenu;
    if (mayShowCommercials && isBetweenCups && Ask<Ads>().CommercialBreakCheck())
        curtain = SceneTransitions::CommercialBreak;
    SwitchToMenuScene(curtain);
}

void RaceController::SwitchToMenuScene(SceneTransitions transition) {
    vexa::MainController& main = *MainController;
    if (main.ActiveRaceObject->ReturnScene == Gval::TrackEditorSceneName) return main.SwitchToTrackEditorScene();
    main.SwitchToMenuScene(main.ActiveRaceObject->BaseData.LeagueId, transition);
}

// Nothing calls this yet.
void RaceController::Reinitialize() {
    const std::string noLeague;  // the curtain then shows its default colours
    MainController->SwitchToRaceScene(noLeague);
}

}  // namespace vexa
