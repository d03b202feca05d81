#pragma once

#include <string>
#include <vector>

#include "core/flow/StateWithView.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// The land around the road: where the track lies, and at which hour.
class StateEnvironmentMode : public StateWithView {
public:
    void Initialize(StateEditTrack& stateEditTrack) { _stateEditTrack = &stateEditTrack; }

    void OnBackPressed() override { _stateEditTrack->OnBackPressed(); }
    void UpdateState() override;

    static void Describe(auto& type) { StateWithView::Describe(type); }

private:
    Ref<StateEditTrack> _stateEditTrack;
};

}  // namespace vexa
