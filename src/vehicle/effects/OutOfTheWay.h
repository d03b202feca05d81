#pragma once

#include "core/UseEngine.h"

namespace engine {
class FollowCamera;
}

namespace vexa {

// A rival between the player's car and the camera that follows it would hide it: he fades away with his flames, smoke
// and sparks, and comes back when he is clear of it. Beside the player's car he stays.
class OutOfTheWay : public Component {
public:
    void OnLateFrame() override;

    float Opacity() const { return _opacity; }

private:
    bool HidesPlayer(Vector3 eye, Vector3 player) const;
    bool IsInTheWay(const FollowCamera& follows) const;

    Ref<BoxCollider> _hull;
    float _opacity = 1;
    bool _isInTheWay = false;
};

}  // namespace vexa
