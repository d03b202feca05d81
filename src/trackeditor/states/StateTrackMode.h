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

// The mode of the track editor in which the player works on the road itself. He lengthens it at its open end, or
// touches a segment to change it.
class StateTrackMode : public StateWithView {
public:
    Ref<vexa::AddSegmentsControl> AddSegmentsControl;  // the handle at the open end
    Ref<Object> OpenTrackButton;                       // takes a closed road apart again, so that it can be lengthened
    Ref<Button> PlayTrackButton;                       // starts a test drive, once the road is closed
    Ref<Object> Hint;                                  // how to begin

    void Initialize(StateEditTrack& stateEditTrack) { _stateEditTrack = &stateEditTrack; }
    // Brings the handle at the open end, the buttons and the hint up to date with the track.
    void RefreshEditor();
    // Brings only the buttons and the hint up to date.
    void UpdateToolbar();
    // Whether there is a closed road to take apart.
    bool IsOpenTrackAllowed() const;
    void OnOpenTrackButtonClicked();
    // Gives the selected segment the look that the button offers.
    void OnTrackBlockButtonClicked(ButtonTrackBlock& button);
    // The ids of the segments at `touchPosition` on the screen. The segment that the player sees there comes first,
    // then those that cross above or below it. Empty when he touches the ground beside the road.
    std::vector<std::string> HitCheckTrackSegments(Vector2 touchPosition) const;
    // True when `screenPosition` lies on the handle at the open end.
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
