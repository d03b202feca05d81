#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// Lights the ground along its object's z axis, as brightly as the atmosphere's Lamps say. If several Headlights
// are active, only the one that was enabled last shines.
class Headlights : public Listed<Headlights> {
public:
    float Reach = 45;  // metres

    static void Describe(auto& type) { type.Field("Reach", &Headlights::Reach); }
};

}  // namespace engine
