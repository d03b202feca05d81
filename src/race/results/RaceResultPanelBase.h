#pragma once

#include "career/RaceObject.h"

namespace vexa {

// The panel after a race, with the buttons that lead on. Most first show a finish panel, and then the results.
class RaceResultPanelBase : public Component {
public:
    using Action = std::function<void()>;

    // What the buttons do. Initialize sets those that the panel needs.
    Action BackToMenuAction, RestartAction, NextRaceAction;

    virtual void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                            Action onNextRace) = 0;
    virtual void OnMenuButtonClicked();
    virtual void OnNextRaceButtonClicked();
    virtual void OnRestartButtonClicked();
    // The Escape key.
    virtual void OnBackPressed() { OnMenuButtonClicked(); }

protected:
    virtual void DisableButtons() {}
    // Lets confetti rain over the finish panel. It doesn't stop when the results come.
    void Celebrate();
    // Takes the finish panel away before the picture behind it changes.
    static Routine TakeAway(Object& finishPanel);

    bool _isLeaving = false;  // a button was touched: further touches don't count

private:
    void Leave(const Action& action, const char* logWhenMissing);
};

}  // namespace vexa
