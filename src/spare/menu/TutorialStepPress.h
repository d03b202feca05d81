#pragma once

#include "progression/tutorial/TutorialStep.h"

namespace engine {
class Selectable;
}

namespace vexa {

// Has the player press a button. If the button doesn't exist yet when the step begins, the step waits for it.
class TutorialStepPress : public TutorialStep {
public:
    std::string Target;  // path of the button, or of an object above it
    std::string Named;   // the button's name below `Target`; if empty, the first button is meant

    void OnTrigger(TutorialStage& stage) override;

    static void Describe(auto& type) {
        TutorialStep::Describe(type);
        type.Field("Target", &TutorialStepPress::Target);
        type.Field("Named", &TutorialStepPress::Named);
    }

protected:
    // The button that is meant, in `target`; null while it isn't there.
    virtual Selectable* Choose(Object& target) const;

private:
    Routine PointAtTarget();
    Selectable* Find() const;
};

// Has the player press the card of an engine: the first one below `Target` that can be upgraded.
class TutorialStepEngineCard : public TutorialStepPress {
protected:
    Selectable* Choose(Object& target) const override;
};

// Scrolls a list until `Target` is in sight.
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
