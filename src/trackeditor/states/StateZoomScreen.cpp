#include "trackeditor/states/StateZoomScreen.h"

#include "core/flow/StateManager.h"
#include "engine/input/Gestures.h"
#include "engine/ui/motion/Tween.h"
#include "trackeditor/states/StateEditTrack.h"
#include "trackeditor/states/StateRotateScreen.h"

namespace vexa {

static RegisterComponent<StateZoomScreen> registered("StateZoomScreen");

static constexpr float TwistThreshold = 20;  // degrees

void StateZoomScreen::Initialize(StateEditTrack& stateEditTrack, StateRotateScreen& stateRotateScreen) {
    _stateEditTrack = &stateEditTrack;
    _stateRotateScreen = &stateRotateScreen;
    Tween::KillAll(stateEditTrack.Camera->Owner().Parent());  // the camera mustn't glide on under the fingers
    if (!_isZooming) _targetSize = stateEditTrack.Camera->OrthographicSize;
    _twistAmount = 0;
}

// Lets the picture glide to the size that was asked for. This goes on when the state has ended: a step of the mouse
// wheel is a gesture of only one frame.
void StateZoomScreen::OnFrame() {
    if (!_isZooming || !_stateEditTrack) return;
    float& size = _stateEditTrack->Camera->OrthographicSize;
    size = Lerp(size, _targetSize, Time::Delta() * ZoomSpeed);
    _isZooming = std::abs(size - _targetSize) > 0.05f;
}

void StateZoomScreen::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind == GestureKind::Pinch) {
        _targetSize = std::clamp(_targetSize - gesture.PinchDelta * ZoomStep, MinOrthographicSize, MaxOrthographicSize);
        _isZooming = true;
    }
    if (gesture.Kind == GestureKind::Twist) {
        _twistAmount += gesture.TwistAngle;
        if (std::abs(_twistAmount) > TwistThreshold) {
            EndState();
            _stateRotateScreen->Initialize(*_stateEditTrack);
            StateManager->SetActiveState(_stateRotateScreen);
            return;
        }
    }
    _stateEditTrack->UpdateState();  // the editor's state ends this one when the gesture is over
}

}  // namespace vexa
