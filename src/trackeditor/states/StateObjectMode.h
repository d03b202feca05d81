#pragma once

#include <vector>

#include "core/flow/StateWithView.h"
#include "track/build/ObjectOnTrack.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

class StateEditObject;
class StateMoveEnvironmentObject;
class StateMoveTrackObject;
class TrackObjectButton;

// The editor's mode in which the player places things on the road and beside it.
class StateObjectMode : public StateWithView {
public:
    std::string TrackObjectButtonTemplate;
    Ref<Object> ButtonRow;
    // One for each category: signs, gates, ramps and buildings. Only the mark of the chosen category shows.
    std::vector<Ref<Object>> CategoryMarks;
    Vector3 OffsetInsertedObject{0, 0, 30};  // from the finger to a new thing, so that the finger doesn't cover it

    void Initialize(StateEditTrack& stateEditTrack) { _stateEditTrack = &stateEditTrack; }
    // Called by the buttons of the categories.
    void SetSignsCategory() { ChooseCategory(ObjectCategory::Sign); }
    void SetGatesCategory() { ChooseCategory(ObjectCategory::Gate); }
    void SetRampsCategory() { ChooseCategory(ObjectCategory::Ramp); }
    void SetBuildingsCategory() { ChooseCategory(ObjectCategory::Building); }
    // Fills the row of buttons with the things of this category.
    void SetObjectCategory(ObjectCategory category);
    // Fills the row of buttons anew. Called when the player has chosen another land for the track, such as the desert:
    // each land has things of its own.
    void ShowThingsAgain() { SetObjectCategory(_objectCategory); }
    void OnDragObjectFromPanel(TrackObjectButton& button);
    static constexpr bool NewThing = true, AlreadyOnTrack = false;  // values for `insertingObject` of MoveObject
    // Lets the finger move the thing. When the move ends on a bad spot, the thing goes back to where it stood, and a
    // new thing disappears.
    void MoveObject(ObjectOnTrack& objectToMove, bool insertingObject);
    // The thing that the player sees at `screenPosition`; null when there is none.
    ObjectOnTrack* HitCheckObject(Vector2 screenPosition) const;
    void SelectObject(ObjectOnTrack& object);

    void OnCreated() override;
    void OnStateActivated() override;
    void OnBackPressed() override { _stateEditTrack->OnBackPressed(); }
    void UpdateState() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("TrackObjectButtonTemplate", &StateObjectMode::TrackObjectButtonTemplate);
        type.Field("ButtonRow", &StateObjectMode::ButtonRow);
        type.Field("CategoryMarks", &StateObjectMode::CategoryMarks);
        type.Field("OffsetInsertedObject", &StateObjectMode::OffsetInsertedObject);
    }

private:
    // Called when the player taps the button of a category. Ends the moving or editing of a thing, then calls
    // SetObjectCategory.
    void ChooseCategory(ObjectCategory category);
    void EndEditing();
    // `command` holds the track as it was before the move.
    void MoveEnded(ObjectOnTrack& object, bool wasInserting, std::shared_ptr<CommandSetTrackData> command);

    Ref<StateEditTrack> _stateEditTrack;
    Ref<StateMoveTrackObject> _stateMoveTrackObject;
    Ref<StateMoveEnvironmentObject> _stateMoveEnvironmentObject;
    Ref<StateEditObject> _stateEditObject;
    std::vector<Ref<Object>> _trackObjectButtons;
    ObjectCategory _objectCategory = ObjectCategory::Sign;
};

}  // namespace vexa
