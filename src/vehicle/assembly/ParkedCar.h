#pragma once

#include <memory>

#include "core/UseEngine.h"
#include "engine/graphics/Material.h"
#include "gamedata/CarLook.h"
#include "gamedata/CarValues.h"

namespace vexa {

// A car that only stands and looks good: painted, on its wheels, with soft shade below. Its origin is on the
// ground, its nose along z. `willBeGhost` chooses the body that ghosts have; only TurnIntoGhost makes it see-through.
Object& ParkCar(const CarValues& values, Object* parent, const CarLook& look = {}, bool willBeGhost = false);

// Lets the car appear little by little.
Routine FadeIn(Ref<Object> car, float seconds = 0.5f);

// Makes a parked car see-through, without a shadow or colliders. In the returned material, "_Transparency" says how
// well the ghost is seen: 0 is not at all.
std::shared_ptr<Material> TurnIntoGhost(Object& car, Color tint);

}  // namespace vexa
