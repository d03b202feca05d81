#include "trackeditor/show/FollowWorldPosition.h"

#include <algorithm>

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
    const Vector2 target = rect->ParentRect()->FromScreen({pixels.X, pixels.Y});
    const Rectangle all = rect->ParentRect()->LocalRectangle();
    const Vector2 half = rect->ActualSize() / 2;
    const float left = all.X + Covered.Left + half.X, right = all.X + all.Width - Covered.Right - half.X;
    const float low = all.Y + Covered.Bottom + half.Y, high = all.Y + all.Height - Covered.Top - half.Y;
    // `offset` puts the element above or below the target. When there is no room for it there, it goes to the opposite
    // side of the target.
    const bool hasRoom = target.Y + offset.Y >= low && target.Y + offset.Y <= high;
    rect->Position = {std::clamp(target.X + offset.X, left, std::max(left, right)),
                      std::clamp(target.Y + (hasRoom ? offset.Y : -offset.Y), low, std::max(low, high))};
}

}  // namespace vexa
