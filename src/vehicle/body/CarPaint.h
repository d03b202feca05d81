#pragma once

#include "gamedata/CarLook.h"
#include "gamedata/CarValues.h"

namespace vexa {

// Paints a body: three colours, a skin that says where they lie, and prints over it.
class CarPaint {
public:
    // Gives the body a paint of its own, as `look` says. Where the look chooses nothing, or something unknown, the
    // model's own colour or skin counts. `carShader` draws the paint in place of the usual shader.
    static void ApplyDefaultCosmetics(const CarValues& values, const CarLook& look, Object& chassis,
                                      const std::string& carShader = "");
    // Repaints a body; unknown colour ids change nothing.
    static void ApplyCustomization(const CarValues& values, const CarLook& look, Object& chassis);
    // The texture that a car of this model wears by itself: "TEX_" and the id of its skin.
    static std::string GetSplatMap(const CarValues& values);
};

}  // namespace vexa
