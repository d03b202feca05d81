#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

class StateEditTrack;
class StateRotateScreen;

// Zooms while two fingers pinch, or the mouse wheel turns. Once the fingers twist, StateRotateScreen takes over.
class StateZoomScreen : public StateBase {
public:
    float ZoomSpeed = 10;  // how quickly the camera follows the fingers; at 0 it stands still
    float ZoomStep = 1;    // metres for each pixel of pinch
    // The limits of the zoom. Both are half the height of the picture, in metres.
    float MinOrthographicSize = 10;
    float MaxOrthographicSize = 200;

    void Initialize(StateEditTrack& stateEditTrack, StateRotateScreen& stateRotateScreen);
    void UpdateState() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("ZoomSpeed", &StateZoomScreen::ZoomSpeed);
        type.Field("ZoomStep", &StateZoomScreen::ZoomStep);
        type.Field("MinOrthographicSize", &StateZoomScreen::MinOrthographicSize);
        type.Field("MaxOrthographicSize", &StateZoomScreen::MaxOrthographicSize);
    }

private:
    Ref<StateEditTrack> _stateEditTrack;
    Ref<StateRotateScreen> _stateRotateScreen;
    float _targetSize = 0;    // the OrthographicSize to which the camera glides
    bool _isZooming = false;  // until the camera has that size, even if the gesture is over
    float _twistAmount = 0;   // degrees since the zoom began
};

}  // namespace vexa
