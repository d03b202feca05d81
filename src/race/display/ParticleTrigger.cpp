/*
 * Reacts to the local player's car entering a trigger: it plays the effects, destroys some objects
 * and activates others.
 */
#include "race/display/ParticleTrigger.h"

#include "engine/physics/Collider.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {

static RegisterComponent<ParticleTrigger> registered("ParticleTrigger");

void ParticleTrigger::OnTriggerEntered(Collider& other) {
    const Body* body = other.AttachedBody();
    // A collider without a body, or with a body whose object has no car controller, gives null
    // here and is ignored.
    const auto* car = body ? body->Owner().Get<Drv_CarControllerV3>() : nullptr;
    if (!car || !car->IsLocal) return;  // other cars trigger nothing
    for (const auto& effect : Particles)
        if (effect) effect->Play();
    for (const auto& object : Destroyables)
        if (object) object->Destroy();
    for (const auto& object : Activatables)
        if (object) object->SetActive(true);
}

}  // namespace vexa
