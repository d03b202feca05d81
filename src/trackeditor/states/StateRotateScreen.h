#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

class StateEditTrack;

// While two fingers twist, the camera turns round the middle of the picture.
class StateRotateScreen : public StateBase {
public:
    float RotateSpeed = 2;    // how quickly the camera follows the fingers; at 0 it stands still
    float RotateStep = 0.5f;  // degrees that the camera turns for each degree that the fingers twist

    void Initialize(StateEditTrack& stateEditTrack) { _stateEditTrack = &stateEditTrack; }
    void UpdateState() override;
    void OnFrame() override;
    // Turns the camera to that heading at once. Needs no Initialize before.
    void SetAngle(StateEditTrack& stateEditTrack, float degrees);
    float GetAngle() const { return _heading; }

    static void Describe(auto& type) {
        type.Field("RotateSpeed", &StateRotateScreen::RotateSpeed);
        type.Field("RotateStep", &StateRotateScreen::RotateStep);
    }

private:
    void Turn();

    Ref<StateEditTrack> _stateEditTrack;
    float _heading = 0, _wantedHeading = 0;  // degrees
};

}  // namespace vexa
