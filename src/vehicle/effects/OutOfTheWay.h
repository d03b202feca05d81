#pragma once

#include "core/UseEngine.h"

namespace engine {
class MeshRenderer;
class Particles;
}  // namespace engine

namespace vexa {

// A rival between the player's car and the camera that follows it would hide it, and one beside the camera would fill
// a corner of the picture: he is gone as long as he is in the way, with his flames, smoke and
// sparks.
class OutOfTheWay : public Component {
public:
    void OnStart() override;
    void OnLateFrame() override;

    float Opacity() const { return _opacity; }

private:
    bool IsInTheWay() const;

    std::vector<Ref<MeshRenderer>> _parts;
    std::vector<Ref<Particles>> _effects;
    Ref<BoxCollider> _hull;
    float _opacity = 1;
    bool _isInTheWay = false;
};

}  // namespace vexa
