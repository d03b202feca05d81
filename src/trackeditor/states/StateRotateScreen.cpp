#include "trackeditor/states/StateRotateScreen.h"

#include "engine/input/Gestures.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

static RegisterComponent<StateRotateScreen> registered("StateRotateScreen");

void StateRotateScreen::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind == GestureKind::Twist) _wantedHeading += gesture.TwistAngle * RotateStep;
    if (StateEditTrack::EndsCameraGesture(gesture.Kind)) EndState();
}

// The view glides on when the fingers have gone.
void StateRotateScreen::OnFrame() {
    const float remaining = DeltaAngle(_heading, _wantedHeading);
    if (!_stateEditTrack || std::abs(remaining) < 0.01f) return;
    _heading += remaining * Clamp01(Time::Delta() * RotateSpeed);
    Turn();
}

// Turns the rig on which the camera hangs. The rig stands on the ground in the middle of the picture, so the view turns
// round that point. If only the camera turned, the land would slide out of the picture.
void StateRotateScreen::Turn() {
    _stateEditTrack->Camera->Owner().Parent()->SetRotation(Quaternion::Euler(0, _heading, 0));
}

void StateRotateScreen::SetAngle(StateEditTrack& stateEditTrack, float degrees) {
    _stateEditTrack = &stateEditTrack;
    _heading = _wantedHeading = degrees;
    Turn();
}

}  // namespace vexa
