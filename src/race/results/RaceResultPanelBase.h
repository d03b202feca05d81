#pragma once

#include "career/RaceObject.h"

namespace vexa {

// What the player sees after a race, with the buttons that lead on. Most races first show a finish panel, with his
// place or time in large letters. Then it makes room for the list of results.
class RaceResultPanelBase : public Component {
public:
    using Action = std::function<void()>;

    // What the buttons do. Initialize sets only those for which the panel has a button.
    Action BackToMenuAction, RestartAction, NextRaceAction;

    // `onPanelClose` leads out of the race. The panel keeps it as BackToMenuAction.
    virtual void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                            Action onNextRace) = 0;
    virtual void OnMenuButtonClicked();
    virtual void OnNextRaceButtonClicked();
    virtual void OnRestartButtonClicked();
    // The Escape key.
    virtual void OnBackPressed() { OnMenuButtonClicked(); }

protected:
    virtual void DisableButtons() {}
    void Celebrate();  // with confetti
    // Lets the finish panel leave the screen. Ends when it is gone.
    static Routine TakeAway(Object& finishPanel);

    bool _isLeaving = false;  // a button was touched: further touches don't count

private:
    // Does what a button is for.
    void Leave(const Action& action, const char* logWhenMissing);
};

}  // namespace vexa
