#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"

namespace vexa {

// Keeps a screen element above or below a thing of the scene, as `offset` says. When the screen has no room for the
// element on that side of the thing, the element goes to the other side.
class FollowWorldPosition : public Component {
public:
    Vector2 offset;         // from the thing, in units of the canvas
    LayoutPadding Covered;  // how far bars reach in from the canvas's edges; the element never lies over a bar

    void SetFollowTarget(Object* target, Camera* camera);
    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("offset", &FollowWorldPosition::offset);
        type.Field("Covered", &FollowWorldPosition::Covered);
    }

private:
    Ref<Object> _followTransform;
    Ref<Camera> _camera;
};

}  // namespace vexa
