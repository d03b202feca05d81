#pragma once

#include "core/UseEngine.h"

namespace engine {
class BoxCollider;
class FollowCamera;
}  // namespace engine

namespace vexa {

// Makes a rival's car fade away, with its flames, smoke and sparks, while the camera is inside it or very close to it:
// the car would fill the picture. In the picture at the finish, a car that hides the player's car fades away, too. All
// other cars stay, because the player must see all that can touch him.
class OutOfTheWay : public Component {
public:
    void OnLateFrame() override;

    float Opacity() const { return _opacity; }

private:
    bool IsAtCamera(Vector3 eye) const;
    bool IsInTheWay(const FollowCamera& followCamera) const;

    Ref<BoxCollider> _hull;
    float _opacity = 1;
    bool _isInTheWay = false;
};

}  // namespace vexa
