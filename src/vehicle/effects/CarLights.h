#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/SpriteRenderer.h"

namespace vexa {

class Drv_CarControllerV3;

// The lamps of a body. Those at its tail glow, and flare up while the car loses speed; at night all of them shine.
class CarLights : public Component {
public:
    Ref<MeshRenderer> TailLamps;

    // Puts a spot of light around the tail lamps of each side.
    void AddHalos();
    // Adds both headlamps, and a pool of light on the road before them. `lamp` is the place of the right one.
    void AddHeadlamps(Vector3 lamp);

    void OnCreated() override;
    void OnFixedStep() override;  // notices braking: a car's speed changes only in fixed steps
    void OnFrame() override;

private:
    float SeenFromBehind() const;  // 1 when the camera stands straight behind the car, 0 at its side

    static constexpr float Resting = 0.74f;  // brightness of the tail lamps while nobody brakes

    Ref<Drv_CarControllerV3> _car;
    std::vector<Ref<SpriteRenderer>> _halos, _headlamps;
    Ref<SpriteRenderer> _pool;
    float _lastSpeed = 0;
    float _brakeLightSeconds = 0;  // for how long the brake lights still stay on
    float _brightness = Resting;
};

}  // namespace vexa
