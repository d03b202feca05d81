#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"

namespace vexa {

// Plays effects and changes the scenery when the player drives by.
class ParticleTrigger : public Component {
public:
    std::vector<Ref<engine::Particles>> Particles;
    std::vector<Ref<Object>> Destroyables, Activatables;  // scenery that goes, and scenery that appears

    void OnTriggerEntered(Collider& other) override;

    static void Describe(auto& type) {
        type.Field("Particles", &ParticleTrigger::Particles);
        type.Field("Destroyables", &ParticleTrigger::Destroyables);
        type.Field("Activatables", &ParticleTrigger::Activatables);
    }
};

}  // namespace vexa
