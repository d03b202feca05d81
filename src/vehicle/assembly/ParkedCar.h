#pragma once

#include <memory>

#include "core/UseEngine.h"
#include "engine/graphics/Material.h"
#include "gamedata/CarLook.h"
#include "gamedata/CarValues.h"

namespace vexa {

// A car that only stands and looks good: painted, on its wheels, with soft shade below. Its origin is on the
// ground, its nose along z. `isGhost` only takes the body that ghosts have; TurnIntoGhost makes it see-through.
Object& ParkCar(const CarValues& values, Object* parent, const CarLook& look = {}, bool isGhost = false);

// Lets the car appear little by little.
Routine FadeIn(Ref<Object> car, float seconds = 0.5f);

// Makes a parked car see-through, without a shadow and beyond touch. Its "_Transparency" goes from 0, not there, to 1.
std::shared_ptr<Material> TurnIntoGhost(Object& car, Color tint);

}  // namespace vexa
