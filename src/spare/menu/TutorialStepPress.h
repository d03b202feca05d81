#pragma once

#include "progression/tutorial/TutorialStep.h"

namespace engine {
class Selectable;
}

namespace vexa {

// Has the player press something that may come to be only while the lesson runs.
class TutorialStepPress : public TutorialStep {
public:
    std::string Target;  // path of a button, or of what has some below it
    std::string Named;   // that one of them; else the first

    void OnTrigger(TutorialStage& stage) override;

    static void Describe(auto& type) {
        TutorialStep::Describe(type);
        type.Field("Target", &TutorialStepPress::Target);
        type.Field("Named", &TutorialStepPress::Named);
    }

protected:
    virtual Selectable* Choose(Object& target) const;

private:
    Routine PointAtTarget();
    Selectable* Find() const;
};

// The card of an engine that can be upgraded, among others.
class TutorialStepEngineCard : public TutorialStepPress {
protected:
    Selectable* Choose(Object& target) const override;
};

// Brings something into sight.
class TutorialStepScroll : public TutorialStep {
public:
    std::string Target;  // a child of a list's content

    void OnTrigger(TutorialStage& stage) override;

    static void Describe(auto& type) {
        TutorialStep::Describe(type);
        type.Field("Target", &TutorialStepScroll::Target);
    }
};

}  // namespace vexa
