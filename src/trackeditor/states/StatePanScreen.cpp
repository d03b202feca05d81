#include "trackeditor/states/StatePanScreen.h"

#include "engine/input/Gestures.h"
#include "engine/ui/motion/Tween.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

static RegisterComponent<StatePanScreen> registered("StatePanScreen");

static constexpr float Farthest = 660;  // metres from the middle of the grid

void StatePanScreen::Initialize(StateEditTrack& stateEditTrack) {
    _stateEditTrack = &stateEditTrack;
    Tween::KillAll(stateEditTrack.Camera->Owner().Parent());  // the land mustn't glide on under the finger
    _startPanWorldPt = stateEditTrack.ToGroundPosition(Gestures::Current().Position);
}

void StatePanScreen::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind == GestureKind::None) return;  // the finger rests
    // Any other gesture ends the pan. StateEditTrack does that, and goes over to zooming if two fingers pinch or twist.
    if (gesture.Kind != GestureKind::Drag) return _stateEditTrack->UpdateState();
    Object& rig = *_stateEditTrack->Camera->Owner().Parent();
    Vector3 position = rig.Position() - (_stateEditTrack->ToGroundPosition(gesture.Position) - _startPanWorldPt);
    position.X = std::clamp(position.X, -Farthest, Farthest);
    position.Z = std::clamp(position.Z, -Farthest, Farthest);
    rig.SetPosition(position);
}

}  // namespace vexa
