#pragma once

#include <string>
#include <vector>

#include "core/flow/StateWithView.h"
#include "trackeditor/rules/SegmentEdits.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// Some segments are chosen, and what can be done with them is offered. Each change can be undone as one step.
class StateTrackSegmentsSelected : public StateWithView {
public:
    Ref<Object> DeleteButton, LiftButton, LowerButton, TwistButton, UntwistButton, SideButton;

    void Initialize(StateEditTrack& stateEditTrack, const std::string& selectedTrackSegment);
    void AddToSelection(const std::string& segment);
    void RemoveFromSelection(const std::string& segment);
    void ClearSelection();
    // Shows the selection, and the buttons for what can be done with it.
    void SelectionChanged();
    const std::vector<std::string>& SelectedTrackSegments() const { return _selected; }

    void OnDeleteSegmentButtonClicked();
    void OnLiftSegmentButtonClicked();
    void OnLowerSegmentButtonClicked();
    void OnTwistButtonClicked();
    void OnRemoveTwistButtonClicked();
    void OnSideElementTypeToggleClicked();  // changes what lies on one side of the road: ice, oil, mud or nothing
    void OnSideElementToggleClicked();      // changes the side on which it lies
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
    void Change(const char* description, const std::function<bool()>& change);
    // Selects that segment, and all between it and the selected ones.
    void SelectUpTo(const std::string& segment);

    Ref<StateEditTrack> _stateEditTrack;
    std::vector<std::string> _selected;  // by id: every change makes the record anew
};

}  // namespace vexa
