#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// Lights the ground along its object's z axis, as brightly as the atmosphere's Lamps say. The one enabled last counts.
class Headlights : public Listed<Headlights> {
public:
    float Reach = 45;  // metres

    static void Describe(auto& type) { type.Field("Reach", &Headlights::Reach); }
};

}  // namespace engine
