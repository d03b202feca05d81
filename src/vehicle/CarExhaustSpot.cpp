/*
 * Plays a boost flame at the car's exhaust outlets. The first PlayEffect creates the flames, and
 * later calls play the same ones again.
 */
#include "vehicle/CarExhaustSpot.h"

#include "engine/Application.h"
#include "vehicle/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarExhaustSpot> registered("CarExhaustSpot");

void CarExhaustSpot::OnCreated() { Controller = Owner().GetInParents<Drv_CarControllerV3>(); }

void CarExhaustSpot::PlayEffect() {
    if (Application::IsHeadless()) return;
    // Keeps both lists parallel: a flame has the index of its outlet, and an empty outlet leaves a
    // null here.
    _effects.resize(inspExhaustSpots.size());
    for (std::size_t i = 0; i < inspExhaustSpots.size(); ++i) {
        Object* spot = inspExhaustSpots[i];
        if (!spot) continue;
        if (!_effects[i])
            if (Object* flame = Instantiate(BoostParticles(), spot)) _effects[i] = flame->GetInChildren<Particles>();
        if (_effects[i]) _effects[i]->Play();
    }
}

// The first outlet answers for the whole car, so this is false before the first PlayEffect.
bool CarExhaustSpot::IsBoostEffectPlaying() const {
    return !_effects.empty() && _effects[0] && _effects[0]->IsPlaying();
}

}  // namespace vexa
