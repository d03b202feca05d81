#pragma once

#include "progression/tutorial/TutorialStage.h"
#include "race/flow/RaceController.h"
#include "race/flow/StatePaused.h"

namespace vexa {

// Shows a new player how to drive, before his first race starts.
class TutorialStageDriving : public TutorialStage {
public:
    // Found when the stage starts. So far only `Pause` is needed.
    Ref<StatePrepareRace> PrepareRace;
    Ref<StateRace> Race;
    Ref<StatePaused> Pause;
    Ref<vexa::RaceController> RaceController;

    // Also hides the pause menu's buttons for leaving and restarting: the player has to finish his first race.
    void StartStage() override;

    static void Describe(auto& type) { TutorialStage::Describe(type); }
};

// What a step teaches. It is a note in the template: nothing reads it.
enum class DrivingSteps { Introduction, ControlsAnimation, BoostAnimation, ReverseSection, ReverseSection2 };
inline constexpr std::string_view DrivingStepsNames[] = {"Introduction", "ControlsAnimation", "BoostAnimation",
                                                         "ReverseSection", "ReverseSection2"};
constexpr std::span<const std::string_view> NamesOf(DrivingSteps) { return DrivingStepsNames; }

class TutorialStepDriving : public TutorialStep {
public:
    DrivingSteps Step = DrivingSteps::Introduction;

    // Called when the step is shown. For the last step, it arranges that the race begins once the player has completed
    // the step.
    void OnTrigger(TutorialStage& stage) override;
    // The keys for steering and boosting lead on to the next step, too.
    bool IsAnswered() const override;

    static void Describe(auto& type) {
        TutorialStep::Describe(type);
        type.Field("Step", &TutorialStepDriving::Step);
    }
};

}  // namespace vexa
