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

    // The scene's own; null where nothing is taught.
    static TutorialManager* Instance();

    TutorialStage* CurrentStage() const { return _currentStage; }
    // Called by a stage that wants to start. It starts when its time has come and no other stage runs.
    void OnStageTrigger(TutorialStage& stage);
    // Starts it without these conditions.
    void StartTutorialStage(TutorialStage& stage);
    // Called when the player goes on from a step.
    void OnStepContinued(TutorialStep& step);
    // Called when the player does something else: nothing is learned.
    void LeaveStage();
    // Called when the player has been through the current stage: marks it as learned.
    void CompleteStage();
    static inline Signal<Tutorials> OnStageCompleted;
    // Spares players that have raced before there was a tutorial.
    static void SetTutorialFlagsForOldPlayers();

    void OnCreated() override;

private:
    static inline Ref<TutorialManager> _instance;
    Ref<TutorialStage> _currentStage;
};

}  // namespace vexa
