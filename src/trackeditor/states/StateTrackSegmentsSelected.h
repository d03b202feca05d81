#pragma once

#include <string>
#include <vector>

#include "core/flow/StateWithView.h"
#include "trackeditor/rules/SegmentEdits.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// The road consists of segments, one in each cell of a grid. The player has selected some of them, by tapping them, and
// is offered what can be done with them. Each change can be undone as one step.
class StateTrackSegmentsSelected : public StateWithView {
public:
    Ref<Object> DeleteButton, LiftButton, LowerButton, TwistButton, UntwistButton, SideButton;

    // Segments are given by their ids.
    void Initialize(StateEditTrack& stateEditTrack, const std::string& selectedTrackSegment);
    void AddToSelection(const std::string& segment);
    void RemoveFromSelection(const std::string& segment);
    void ClearSelection();
    // Shows the selection, and the buttons for what can be done with it.
    void SelectionChanged();
    const std::vector<std::string>& SelectedTrackSegments() const { return _selected; }

    // These change all selected segments.
    void OnDeleteSegmentButtonClicked();
    void OnLiftSegmentButtonClicked();
    void OnLowerSegmentButtonClicked();
    void OnTwistButtonClicked();            // banks the road: one side gets higher than the other
    void OnRemoveTwistButtonClicked();      // puts both sides of the road at the same height again
    void OnSideElementTypeToggleClicked();  // changes what lies on one side of the road: ice, oil, mud or nothing
    void OnSideElementToggleClicked();      // moves the ice, oil or mud to the other side of the road
    // Makes the selected segment look like this block. Called only while a single one is selected.
    void ChangeTrackBlock(TrackBlockSource& block);

    void OnStateActivated() override;
    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        using S = StateTrackSegmentsSelected;
        StateWithView::Describe(type);
        type.Field("DeleteButton", &S::DeleteButton);
        type.Field("LiftButton", &S::LiftButton);
        type.Field("LowerButton", &S::LowerButton);
        type.Field("TwistButton", &S::TwistButton);
        type.Field("UntwistButton", &S::UntwistButton);
        type.Field("SideButton", &S::SideButton);
    }

private:
    SegmentEdits Edits() const { return SegmentEdits(*_stateEditTrack->Track()); }
    bool IsSelected(const std::string& segment) const;
    // Selects that segment, and all between it and the selected ones.
    void SelectUpTo(const std::string& segment);
    void ShowButtons();
    void ShowBlocks();
    // Makes one step that can be undone. `change` answers false when it has changed nothing.
    void Change(const char* description, const std::function<bool()>& change);

    Ref<StateEditTrack> _stateEditTrack;
    std::vector<std::string> _selected;  // ids: a pointer would be lost with each change, which makes all segments anew
};

}  // namespace vexa
