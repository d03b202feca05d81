#pragma once

#include "core/UseEngine.h"

namespace engine {
class BoxCollider;
class FollowCamera;
}  // namespace engine

namespace vexa {

// A rival around the camera, or right before it, would fill the picture: he fades away with his flames, smoke and
// sparks, and comes back when the camera is clear of him. Any other rival stays: the player must see all that can touch
// him.
class OutOfTheWay : public Component {
public:
    void OnLateFrame() override;

    float Opacity() const { return _opacity; }

private:
    bool IsAtCamera(Vector3 eye) const;
    bool IsInTheWay(const FollowCamera& follows) const;

    Ref<BoxCollider> _hull;
    float _opacity = 1;
    bool _isInTheWay = false;
};

}  // namespace vexa
