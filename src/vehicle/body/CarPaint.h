#pragma once

#include "gamedata/CarLook.h"
#include "gamedata/CarValues.h"

namespace vexa {

// Paints a body: three colour channels, a skin and decals.
class CarPaint {
public:
    // Gives the body a material of its own, with the model's colours where the catalog has none for the look's ids.
    // `carShader` draws it in place of the usual one.
    static void ApplyDefaultCosmetics(const CarValues& values, const CarLook& look, Object& chassis,
                                      const std::string& carShader = "");
    // Repaints a body; unknown colour ids change nothing.
    static void ApplyCustomization(const CarValues& values, const CarLook& look, Object& chassis);
    // The texture that a car of this model wears by itself: "TEX_" and the id of its skin.
    static std::string GetSplatMap(const CarValues& values);
};

}  // namespace vexa
