#include "trackeditor/show/FollowWorldPosition.h"

namespace vexa {

static RegisterComponent<FollowWorldPosition> registered("FollowWorldPosition");

void FollowWorldPosition::SetFollowTarget(Object* target, Camera* camera) {
    _followTransform = target;
    _camera = camera;
    OnLateFrame();
}

void FollowWorldPosition::OnLateFrame() {
    auto* rect = Owner().Get<Rect>();
    if (!_followTransform || !_camera || !rect->ParentRect()) return;
    const Vector3 pixels = _camera->WorldToScreen(_followTransform->Position());
    rect->Position = rect->ParentRect()->FromScreen({pixels.X, pixels.Y}) + offset;
}

}  // namespace vexa
