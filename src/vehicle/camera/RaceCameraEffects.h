#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"

namespace vexa {

// Particles in front of the race camera: streaks while the player's car boosts, and an effect for driving off the road.
class RaceCameraEffects : public Component {
public:
    Ref<Particles> HyperSpaceEffect;
    Ref<Particles> OnScreenOffroadEffect;
    float OnScreenEffectRate = 20;  // particles a second, off the road

    // Before this call no effect shows.
    void MyStart() { _initialized = true; }
    void PlayHyperSpaceEffect() { SetEmitting(HyperSpaceEffect, true); }
    void StopHyperSpaceEffect() { SetEmitting(HyperSpaceEffect, false); }
    void StartOnScreenOffroadEffect();  // nothing calls it yet
    void StopOnScreenOffroadEffect() { SetEmitting(OnScreenOffroadEffect, false); }
    static void SetEffectRate(Particles& effect, float rate) { effect.Settings.Rate = rate; }

    static void Describe(auto& type) {
        type.Field("HyperSpaceEffect", &RaceCameraEffects::HyperSpaceEffect);
        type.Field("OnScreenOffroadEffect", &RaceCameraEffects::OnScreenOffroadEffect);
        type.Field("OnScreenEffectRate", &RaceCameraEffects::OnScreenEffectRate);
    }

private:
    void SetEmitting(Particles* effect, bool on) const {
        if (_initialized && effect) effect->IsEmitting = on;
    }
    bool _initialized = false;
};

}  // namespace vexa
