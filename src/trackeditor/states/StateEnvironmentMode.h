#pragma once

#include <string>
#include <vector>

#include "core/flow/StateWithView.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// The editor's mode in which the player chooses the track's land and hour, among those of the career's tracks.
class StateEnvironmentMode : public StateWithView {
public:
    Ref<Object> Row;
    std::string PlaceButton;  // the template of a choice's button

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
