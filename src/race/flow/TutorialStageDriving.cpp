#include "race/flow/TutorialStageDriving.h"

#include "race/display/RaceCameraController.h"
#include "race/flow/ChampionshipPreRacePanel.h"
#include "vehicle/input/Drv_KeyboardInputs.h"

namespace vexa {

static RegisterComponent<TutorialStageDriving> registered("TutorialStageDriving");
static RegisterComponent<TutorialStepDriving> step("TutorialStepDriving");

// The picture changes from the grid to the race camera this many seconds before the first step of the lesson is shown.
static constexpr float SecondsToChange = 0.5f;

template <class T>
static void FindIfMissing(Ref<T>& ref) {
    if (!ref) ref = World::Instance().FindFirst<T>(InactiveToo);
}

void TutorialStageDriving::StartStage() {
    FindIfMissing(PrepareRace);
    FindIfMissing(Race);
    FindIfMissing(Pause);
    FindIfMissing(RaceController);
    TutorialStage::StartStage();
    if (Pause) Pause->MayLeave = false;  // in this race only: the next scene brings a new pause menu
    // The player first sees the grid, and then his own car from the race camera, as he will see it while he drives.
    const float secondsOfGrid = CurrentStep ? CurrentStep->StepVisualsDelay - SecondsToChange : 0;
    After(std::max(secondsOfGrid, 0.0f), [] {
        if (auto* cameras = World::Instance().FindFirst<RaceCameraController>())
            cameras->ShowRaceCamera(/*whenClear=*/{}, /*whileFaded=*/{});
    });
}

void TutorialStepDriving::OnTrigger(TutorialStage& stage) {
    if (!stage.IsAtLastStep()) return;
    CompletionAction = [] {  // begins the race
        if (auto* panel = World::Instance().FindFirst<ChampionshipPreRacePanel>()) panel->ButtonCloseClicked();
    };
}

// Besides Return, the keys that the lesson teaches lead on to the next step.
bool TutorialStepDriving::IsAnswered() const {
    const Drv_Settings& keys = Drv_Settings::Instance();
    return Input::IsHeld(Key::Return) || Drv_KeyboardInputs::IsAnyHeld(keys.steerLeft) ||
           Drv_KeyboardInputs::IsAnyHeld(keys.steerRight) || Drv_KeyboardInputs::IsAnyHeld(keys.boostKB);
}

}  // namespace vexa
