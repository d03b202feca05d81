#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Rect.h"

namespace vexa {

// Keeps a screen element over a thing of the scene.
class FollowWorldPosition : public Component {
public:
    Vector2 offset;  // on the canvas

    void SetFollowTarget(Object* target, Camera* camera);
    void OnLateFrame() override;

    static void Describe(auto& type) { type.Field("offset", &FollowWorldPosition::offset); }

private:
    Ref<Object> _followTransform;
    Ref<Camera> _camera;
};

}  // namespace vexa
