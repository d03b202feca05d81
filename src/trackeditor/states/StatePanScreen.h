#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

class StateEditTrack;

// Moves the view while one finger drags the land: the place that it has touched stays below the finger.
class StatePanScreen : public StateBase {
public:
    void Initialize(StateEditTrack& stateEditTrack);
    void UpdateState() override;

private:
    Ref<StateEditTrack> _stateEditTrack;
    Vector3 _startPanWorldPt;  // the place on the land that the finger holds
};

}  // namespace vexa
