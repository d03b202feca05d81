#include "trackeditor/show/AddSegmentsControl.h"

#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<AddSegmentsControl> registered("AddSegmentsControl");

static constexpr float PulseSpeed = 4;  // radians a second: the handle grows and shrinks as a sine

void AddSegmentsControl::OnCreated() {
    _handle = &EditorShapes::Show(EditorShapes::Plus(), "Handle", Owner());
    EditorShapes::FaceViewer(*_handle);
    _flag = &EditorShapes::Show(EditorShapes::Flag(/*isInReach=*/false), "Flag", Owner());
    EditorShapes::FaceViewer(*_flag);
}

void AddSegmentsControl::UpdateControl(Track* track) {
    Owner().SetActive(track != nullptr);
    if (!track) return;
    _handle->SetActive(!track->Closed());
    _flag->SetActive(!track->Closed());
    EditorShapes::PutOn(*_handle, RoadRules::MiddleOf(track->TrackSegments().back()));
    // PutOn usually moves a sign 30 metres towards the viewer. This flag is moved a little less, so that it lies behind
    // other signs. When the player can close the road with his next step, a green flag on the same cell covers it.
    constexpr float MetresNearer = 29;
    EditorShapes::PutOn(*_flag, track->TrackSegments().front().GridPosition, MetresNearer);
}

bool AddSegmentsControl::IsTouched(const Camera& eye, Vector2 finger) const {
    return IsActive() && _handle->IsActive() && EditorShapes::IsTouched(*_handle, eye, finger);
}

void AddSegmentsControl::OnFrame() {
    const float size = 1 + 0.08f * std::sin(static_cast<float>(std::fmod(Time::Now() * PulseSpeed, 2 * Pi)));
    _handle->SetLocalScale({size, 1, size});
}

}  // namespace vexa
