#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"

namespace vexa {

// Keeps a screen element beside a thing of the scene. Where there is no room above the thing, the element goes below
// it, and the other way round.
class FollowWorldPosition : public Component {
public:
    Vector2 offset;         // from the thing, in units of the canvas
    LayoutPadding Covered;  // margins of the canvas where bars lie: the element stays out of them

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
