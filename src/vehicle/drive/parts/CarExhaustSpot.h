#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"

namespace vexa {

class Drv_CarControllerV3;

// The exhaust outlets of a body, where the boost flames burn.
class CarExhaustSpot : public Component {
public:
    std::vector<Ref<Object>> inspExhaustSpots;
    Ref<Drv_CarControllerV3> Controller;

    // Every car burns with the flames of the player's boost part.
    void PlayEffect();
    bool IsBoostEffectPlaying() const;

    void OnCreated() override;
    void OnStart() override;

    static void Describe(auto& type) { type.Field("inspExhaustSpots", &CarExhaustSpot::inspExhaustSpots); }

private:
    std::vector<Ref<Particles>> _flames;
};

}  // namespace vexa
