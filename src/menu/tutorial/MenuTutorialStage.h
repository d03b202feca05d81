#pragma once

#include "progression/tutorial/TutorialStage.h"

namespace vexa {

struct ViewChangedEvent;

// A stage of the tutorial in the menu, which begins on the race page.
class MenuTutorialStage : public TutorialStage {
public:
    void OnStart() override;

protected:
    // Called each time the race page comes into sight. True lets the stage begin there, if its time has come and no
    // other stage runs.
    virtual bool PrepareToBegin() { return true; }

private:
    void OnViewChanged(const ViewChangedEvent& event);
};

// Shows a short message, and then asks the player for his name. This is for a player who has left his first cup in the
// middle: the others are asked when that cup ends. If a player closes the game without an answer, he is asked again
// here, but without the message.
class TutorialStagePlayerProfile : public MenuTutorialStage {
protected:
    bool PrepareToBegin() override;
};

// Shows the way back to a player who has left his first cup. He may ignore the hint and open other pages.
class TutorialStageQuickRace : public MenuTutorialStage {};

// Comes after the first cup: the player opens a crate, which holds the cards that his first upgrade takes.
class TutorialStageChestOpen : public MenuTutorialStage {
protected:
    bool PrepareToBegin() override;
};

}  // namespace vexa
