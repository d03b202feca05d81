#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/SpriteRenderer.h"

namespace vexa {

class Drv_CarControllerV3;

// The tail lamps of a body: they glow, and flare up while the car loses speed.
class CarLights : public Component {
public:
    Ref<MeshRenderer> TailLamps;

    // Puts a spot of light around the lamps on both sides.
    void AddHalos();

    void OnCreated() override;
    void OnFrame() override;

private:
    static constexpr float Resting = 0.74f;

    Ref<Drv_CarControllerV3> _car;
    std::vector<Ref<SpriteRenderer>> _halos;
    float _lastSpeed = 0, _held = 0;
    float _brightness = Resting;
};

}  // namespace vexa
