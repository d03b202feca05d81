#pragma once

#include "progression/tutorial/TutorialStep.h"

namespace vexa {

// The steps of one tutorial, in order.
class TutorialStage : public TutorialBase {
public:
    std::vector<Ref<TutorialStep>> Steps;
    Ref<TutorialStep> CurrentStep;
    // True for a stage that only points at something. The player may ignore it and do something else: then the stage
    // ends, and starts again another time.
    bool MayBeLeft = false;

    virtual void NextStep();
    virtual void StartStage();
    virtual void CompleteStage() {}  // called after the last step; no stage overrides it yet
    bool IsAtLastStep() const;

    static void Describe(auto& type) {
        TutorialBase::Describe(type);
        type.Field("Steps", &TutorialStage::Steps);
        type.Field("MayBeLeft", &TutorialStage::MayBeLeft);
    }

private:
    void GoTo(std::size_t step);
};

}  // namespace vexa
