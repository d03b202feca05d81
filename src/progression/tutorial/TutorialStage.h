#pragma once

#include "progression/tutorial/TutorialStep.h"

namespace vexa {

// The steps of one tutorial, in order.
class TutorialStage : public TutorialBase {
public:
    std::vector<Ref<TutorialStep>> Steps;
    Ref<TutorialStep> CurrentStep;

    virtual void NextStep();
    virtual void StartStage();
    virtual void CompleteStage() {}
    bool IsAtLastStep() const;

    static void Describe(auto& type) {
        TutorialBase::Describe(type);
        type.Field("Steps", &TutorialStage::Steps);
    }

private:
    void GoTo(std::size_t step);
};

}  // namespace vexa
