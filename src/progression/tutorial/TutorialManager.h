#pragma once

#include "engine/scene/Signal.h"
#include "progression/tutorial/TutorialStage.h"

namespace vexa {

class ViewTutorial;

// Leads the player through one stage at a time, and marks in his statistics what he has learned. Each scene that
// teaches something has one.
class TutorialManager : public Component {
public:
    Ref<ViewTutorial> TutorialView;

    // The tutorial manager of the current scene; null in a scene that teaches nothing.
    static TutorialManager* Instance();

    TutorialStage* CurrentStage() const { return _currentStage; }
    // Called by a stage that wants to start. It starts when its time has come and no other stage runs.
    void OnStageTrigger(TutorialStage& stage);
    // Starts the stage at once, without asking whether its time has come or another stage runs.
    void StartTutorialStage(TutorialStage& stage);
    // Called when the player goes on from a step.
    void OnStepContinued(TutorialStep& step);
    // Called when the player goes to another page in the middle of a stage. The stage doesn't count as learned.
    void LeaveStage();
    // Called when the player has been through the current stage: marks it as learned.
    void CompleteStage();
    static inline Signal<Tutorials> OnStageCompleted;
    // Marks the first lessons as learned for players who had raced before the game had a tutorial.
    static void SetTutorialFlagsForOldPlayers();

    void OnCreated() override;

private:
    static inline Ref<TutorialManager> _instance;
    Ref<TutorialStage> _currentStage;
};

}  // namespace vexa
