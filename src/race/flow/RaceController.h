#pragma once

#include "core/flow/BaseController.h"
#include "core/flow/TransitionManager.h"
#include "race/display/RaceCameraController.h"
#include "race/flow/StateAfterRace.h"
#include "race/flow/StateCountdown.h"
#include "race/flow/StatePrepareRace.h"
#include "race/flow/StateRaceAI.h"
#include "race/flow/StateRaceHotLap.h"

namespace vexa {

// Leads through one race: line-up, lights, laps, results. The main controller knows which race was chosen in the menu,
// and loads the scene with this controller anew for each race.
class RaceController : public BaseController {
public:
    std::shared_ptr<RaceObject> ActiveRaceObject;
    Ref<vexa::StatePrepareRace> StatePrepareRace;  // the one of the next three that fits the type of the race
    Ref<vexa::StatePrepareRace> StatePrepareAIRace, StatePrepareGhostRace, StatePrepareMultiplayerRace;
    Ref<vexa::StateCountdown> StateCountdown;
    Ref<vexa::StateRace> StateRace;  // the one of the next two that fits the type of the race
    Ref<vexa::StateRaceAI> StateRaceAI;
    Ref<vexa::StateRaceHotLap> StateRaceGhost;
    Ref<vexa::StateAfterRace> StateAfterRace;
    Ref<RaceCameraController> CameraControl;

    Routine Prepare(vexa::MainController& mainController) override;
    void Initialize(vexa::MainController& mainController) override;
    void OnFocused(bool focused) override { _isWatched = focused; }
    void PrepareRace();
    void StartCountdown();
    void StartRace();
    void AfterRace();
    void ToMainMenu();
    void CancelRace() { ToMainMenu(); }
    void RestartRace();
    // Starts the cup's next race, in the player's active car.
    void ToNextRace();
    void Reinitialize();  // loads the scene anew; nothing calls it yet
    // Shows the marks above the cars, which tell each driver's place in the race.
    void SetInfoPanels();
    void SwitchToMenuScene(SceneTransitions transition);

    static void Describe(auto& type) {
        using R = RaceController;
        type.Field("StatePrepareRace", &R::StatePrepareRace);
        type.Field("StatePrepareAIRace", &R::StatePrepareAIRace);
        type.Field("StatePrepareGhostRace", &R::StatePrepareGhostRace);
        type.Field("StatePrepareMultiplayerRace", &R::StatePrepareMultiplayerRace);
        type.Field("StateCountdown", &R::StateCountdown);
        type.Field("StateRace", &R::StateRace);
        type.Field("StateRaceAI", &R::StateRaceAI);
        type.Field("StateRaceGhost", &R::StateRaceGhost);
        type.Field("StateAfterRace", &R::StateAfterRace);
        type.Field("CameraControl", &R::CameraControl);
    }

private:
    // Returns a function that calls `step`. Once this controller is destroyed, the function does nothing.
    std::function<void()> IfAlive(void (RaceController::*step)());
    void ChooseStates();
    void SetPostEffects();
    void CountRaceAsStarted() const;
    void EndGridSound();

    int _gridSound = 0;      // the id of the sound that plays on the grid
    bool _isWatched = true;  // the game's window is in front
};

}  // namespace vexa
