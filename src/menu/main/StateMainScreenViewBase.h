#pragma once

#include "core/flow/UIStateBase.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Veil.h"

namespace vexa {

class StateMainScreen;

// Sent when another state becomes visible in the main menu. `State` is the one that is visible now.
struct ViewChangedEvent : GameEvent {
    Ref<StateBase> State;
    explicit ViewChangedEvent(StateBase* state) : State(state) {}
};

// A page of the main menu. The back key leads to the race page. When that is open already, the key asks whether to quit
// the game. While another screen is open over a page, the page is hidden.
class StateMainScreenViewBase : public UIStateBase {
public:
    int PageIndex = 0;  // the pages lie side by side: 0 is the leftmost one
    Ref<Veil> Shade;    // null when the page shows the garage as it is
    // What the page adds to the row of the top panel, if anything; its Rect fills the page. While the page slides, this
    // stays where it is and fades. Otherwise it would cross the coins and the player's name.
    Ref<CanvasGroup> TopRow;

    virtual void InitializeState(StateMainScreen& mainScreen);
    // Updates all that the page shows. Also called before the page comes into sight.
    virtual void Refresh() {}
    // True when the page is open and no other screen lies over it.
    virtual bool IsOpen() const { return State == StateActive; }
    void OnStateActivated() override;
    void EndState() override;
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    void OnBackPressed() override;

    static void Describe(auto& type) {
        UIStateBase::Describe(type);
        type.Field("PageIndex", &StateMainScreenViewBase::PageIndex);
        type.Field("Shade", &StateMainScreenViewBase::Shade);
        type.Field("TopRow", &StateMainScreenViewBase::TopRow);
    }

protected:
    void Announce(StateBase& state);  // sends a ViewChangedEvent

    Ref<StateMainScreen> _mainScreen;

private:
    void ToggleCanvasInteraction(bool enabled);

    Ref<CanvasGroup> _myCanvasGroup;
};

}  // namespace vexa
