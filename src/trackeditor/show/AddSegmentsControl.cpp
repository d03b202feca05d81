#include "trackeditor/show/AddSegmentsControl.h"

#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<AddSegmentsControl> registered("AddSegmentsControl");

static constexpr float TouchReach = 24;  // metres from its middle
static constexpr float Beat = 4;         // of its pulse, in radians a second

void AddSegmentsControl::OnCreated() {
    _handle = &EditorShapes::Show(EditorShapes::Plus(), "Handle", Owner());
    EditorShapes::KeepUpright(*_handle);
    _flag = &EditorShapes::Show(EditorShapes::Flag(false), "Flag", Owner());
    EditorShapes::KeepUpright(*_flag);
}

void AddSegmentsControl::UpdateControl(Track* track) {
    Owner().SetActive(track != nullptr);
    if (!track) return;
    _handle->SetActive(!track->Closed());
    _flag->SetActive(!track->Closed());
    constexpr float Height = 9, FlagHeight = 8;
    Owner().SetPosition(track->TrackSegments().back().GridPosition + Vector3::Up * Height);
    _flag->SetPosition(track->TrackSegments().front().GridPosition + Vector3::Up * FlagHeight);
}

bool AddSegmentsControl::IsTouched(Vector3 ground) const {
    const Vector3 at = Owner().Position();
    return IsActive() && _handle->IsActive() && std::hypot(at.X - ground.X, at.Z - ground.Z) < TouchReach;
}

void AddSegmentsControl::OnFrame() {
    const float size = 1 + 0.08f * std::sin(static_cast<float>(std::fmod(Time::Now() * Beat, 2 * Pi)));
    _handle->SetLocalScale({size, 1, size});
}

}  // namespace vexa
