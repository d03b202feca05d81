#pragma once

#include "career/RaceObject.h"

namespace vexa {

// What follows a race, with the ways on from there.
class RaceResultPanelBase : public Component {
public:
    using Action = std::function<void()>;

    // Each panel keeps the actions that it offers.
    Action BackToMenuAction, RestartAction, NextRaceAction;

    virtual void Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action onRestart,
                            Action onNextRace) = 0;
    virtual void OnMenuButtonClicked();
    virtual void OnNextRaceButtonClicked();
    virtual void OnRestartButtonClicked();
    // The Escape key.
    virtual void OnBackPressed() {
        if (!std::exchange(_isLeft, true)) OnMenuButtonClicked();
    }

private:
    bool _isLeft = false;
};

}  // namespace vexa
