#pragma once

#include "core/flow/StateWithView.h"
#include "trackeditor/states/StateEditTrack.h"

namespace engine {
class Button;
}

namespace vexa {

class AddSegmentsControl;
class ButtonTrackBlock;
class StateAddTrackSegments;
class StateTrackSegmentsSelected;

// The road itself is edited: lengthened at its open end, or changed where a segment is touched.
class StateTrackMode : public StateWithView {
public:
    Ref<vexa::AddSegmentsControl> AddSegmentsControl;  // the handle at the open end
    Ref<Object> OpenTrackButton;                       // takes a closed road apart again, so that it can be lengthened
    Ref<Button> PlayTrackButton;                       // starts a test drive, once the road is closed
    Ref<Object> Hint;                                  // how to begin

    void Initialize(StateEditTrack& stateEditTrack) { _stateEditTrack = &stateEditTrack; }
    // Shows the road's handle and the buttons as they fit the track now.
    void RefreshEditor();
    // The same for the buttons alone.
    void UpdateToolbar();
    // Whether there is a closed road to take apart.
    bool IsOpenTrackAllowed() const;
    void OnOpenTrackButtonClicked();
    // Gives the selected segment the look that the button offers.
    void OnTrackBlockButtonClicked(ButtonTrackBlock& button);
    // The ids of all segments at that place of the screen: first the one that is seen, then those below it. None beside
    // the road.
    std::vector<std::string> HitCheckTrackSegments(Vector2 touchPosition) const;
    // True when the handle at the open end is touched there.
    bool HitCheckAddSegmentsControl(Vector2 screenPosition) const;

    void OnCreated() override;
    void OnStateActivated() override;
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    void OnBackPressed() override { _stateEditTrack->OnBackPressed(); }
    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("AddSegmentsControl", &StateTrackMode::AddSegmentsControl);
        type.Field("OpenTrackButton", &StateTrackMode::OpenTrackButton);
        type.Field("PlayTrackButton", &StateTrackMode::PlayTrackButton);
        type.Field("Hint", &StateTrackMode::Hint);
    }

private:
    void LengthenRoad();

    Ref<StateEditTrack> _stateEditTrack;
    Ref<StateAddTrackSegments> _stateAddTrackSegment;
    Ref<StateTrackSegmentsSelected> _stateTrackSegmentsSelected;
};

}  // namespace vexa
