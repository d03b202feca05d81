#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"

namespace vexa {

// Keeps a screen element beside a thing of the scene, or on its other side where there is no room, and always where
// nothing else covers it.
class FollowWorldPosition : public Component {
public:
    Vector2 offset;         // from the thing, in units of the canvas
    LayoutPadding Covered;  // margins of the canvas that bars and the like cover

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
