#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Turns its object at a steady pace, for the eye only: sails of a mill, a big wheel.
class SteadyTurn : public Component {
public:
    Vector3 DegreesPerSecond;

    void OnFrame() override;

    static void Describe(auto& type) { type.Field("DegreesPerSecond", &SteadyTurn::DegreesPerSecond); }
};

}  // namespace vexa
