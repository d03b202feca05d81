#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/SpriteRenderer.h"

namespace vexa {

class Drv_CarControllerV3;

// The exhaust outlets of a body, where flames burn as long as the car boosts.
class CarExhaustSpot : public Component {
public:
    std::vector<Ref<Object>> inspExhaustSpots;
    // Templates of flames: the first for boosts of the kinds NoS and DriftNoS, the second for all others. Neither is
    // used when the player's boost part has flames of its own.
    std::string NosParticle = "effects/boost-flame-drift", KERSParticle = "effects/boost-flame";
    Ref<Drv_CarControllerV3> Controller;

    bool IsBoostEffectPlaying() const;

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("inspExhaustSpots", &CarExhaustSpot::inspExhaustSpots);
        type.Field("NosParticle", &CarExhaustSpot::NosParticle);
        type.Field("KERSParticle", &CarExhaustSpot::KERSParticle);
    }

private:
    std::string BoostParticles() const;
    void PlayEffect(bool burns);
    void AddShine();

    std::vector<Ref<Particles>> _flames;
    Ref<SpriteRenderer> _shine;  // the light that the flames throw on the road
    Random _random{7};           // for the flickering of the shine
    bool _burns = false;
};

}  // namespace vexa
