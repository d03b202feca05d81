#pragma once

#include <string>
#include <vector>

#include "core/flow/StateWithView.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// The editor's mode in which the player chooses the land and the hour of the day for his track. He can choose those of
// any track in the career.
class StateEnvironmentMode : public StateWithView {
public:
    Ref<Object> Row;
    std::string PlaceButton;  // the template of the buttons in Row, each for one land and hour

    void Initialize(StateEditTrack& stateEditTrack) { _stateEditTrack = &stateEditTrack; }

    void OnStateActivated() override;
    void OnBackPressed() override { _stateEditTrack->OnBackPressed(); }
    void UpdateState() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("Row", &StateEnvironmentMode::Row);
        type.Field("PlaceButton", &StateEnvironmentMode::PlaceButton);
    }

private:
    void MakeButtons();
    void Choose(const TrackData& example);  // takes over the land and the hour of that track
    void MarkChosen();
    const std::string& Look() const;  // the edited track's land and hour in one word, such as "tea-evening"

    Ref<StateEditTrack> _stateEditTrack;
};

}  // namespace vexa
