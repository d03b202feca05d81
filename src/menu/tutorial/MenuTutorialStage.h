#pragma once

#include "progression/tutorial/TutorialStage.h"

namespace vexa {

struct ViewChangedEvent;

// A stage of the tutorial in the menu, which begins on the race page.
class MenuTutorialStage : public TutorialStage {
public:
    void OnStart() override;

protected:
    // Called each time the race page comes into sight. False keeps the stage from beginning there.
    virtual bool PrepareToBegin() { return true; }

private:
    void OnViewChanged(const ViewChangedEvent& event);
};

// Asks a player for his name if the end of his first cup hasn't done so. A short message comes before the question, but
// only the first time.
class TutorialStagePlayerProfile : public MenuTutorialStage {
protected:
    bool PrepareToBegin() override;
};

// Shows the way back to a player who has left his first cup. TutorialManager knows who needs it. The stage's template
// says `MayBeLeft`, so the player may ignore the hint and open other pages.
class TutorialStageQuickRace : public MenuTutorialStage {};

// Comes after the first cup: the player opens a crate, which holds the cards that his first upgrade takes.
class TutorialStageChestOpen : public MenuTutorialStage {
protected:
    bool PrepareToBegin() override;
};

}  // namespace vexa
