#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/flow/BaseController.h"
#include "core/flow/TransitionManager.h"
#include "core/ports/StartUp.h"

namespace vexa {

struct RaceObject;

// The one persistent root of the game: starts it up, switches scenes behind the curtain, restarts it in
// place, and keeps what scenes share.
class MainController : public StateManager {
public:
    // This list is usually empty: then the game reads its configuration from content/config/. To make it read other
    // files, name them here by their paths in content/: one for each line of GameConfig.inc, in the order of the lines.
    std::vector<std::string> configs;
    std::string PreviousScene = "MainScene";       // the one before the present scene
    std::shared_ptr<RaceObject> ActiveRaceObject;  // the race that the next race scene runs
    Ref<vexa::TransitionManager> TransitionManager;

    // Null before the main scene is loaded.
    static MainController* Instance();
    // The bus for events that concern the whole game.
    EventManager& GlobalEventManager();
    // Controller of the loaded scene; null while there is none.
    BaseController* CurrentController();
    static bool IsRacing();

    // The curtain wears the colours of the league with the id `raceLeague`.
    void SwitchToRaceScene(const std::string& raceLeague);
    void SwitchToQuickRaceScene();
    void SwitchToTrackEditorScene();
    void SwitchToSandboxScene();
    // In the middle of a cup, the curtain wears the colours of the league with the id `raceLeague`. Otherwise, or when
    // the id is empty, it has its usual look.
    void SwitchToMenuScene(const std::string& raceLeague = "",
                           SceneTransitions transitionType = SceneTransitions::ToMenu);
    // Begins the game. When the scene is damaged, the player is told that the game can't start.
    static void LoadMainScene();
    // Restarts the game in place, from the first step of start-up.
    void SoftReset();
    void CloseApplication();
    // Forgets all stored settings, then restarts.
    void DeletePlayerPrefs();

    void OnCreated() override;
    void OnStart() override;
    void OnPaused(bool paused) override;

    static void Describe(auto& type) {
        type.Field("configs", &MainController::configs);
        type.Field("TransitionManager", &MainController::TransitionManager);
    }

private:
    void InitializeServices();
    void OnServicesStarted();
    // The last step of the start: the menu, or a new player's first race.
    Routine OpenFirstScene();
    // Takes the second backend's answer about this version.
    void TakeVersionAnswer(VersionType versionType);
    void TellOfUpdate();
    void SwitchBehindCurtain(std::string_view scene);
    Routine SwitchToSceneRoutine(std::string sceneName);
    // Runs the routine `steps`, and calls ShowTrouble if it throws an exception.
    Routine OrShowTrouble(Routine steps);
    void ShowTrouble();
    void OnSceneOpened(const std::string& sceneName);

    Ref<EventManager> _globalEventManager;
    Ref<BaseController> _currentController;
    bool _usesCurtain = false;  // false until the first scene is open: up to then the initialisation screen covers all
    float _minutesUntilReset = 5;  // minutes in the background after which the game starts over
    // In unix seconds. When the player comes back after this moment, the game starts over. 0 while he isn't away.
    double _resetsAfter = 0;
    // The update of the game of which the player is still to be told; UP_TO_DATE when there is none.
    VersionType _update = VersionType::UP_TO_DATE;
};

}  // namespace vexa
