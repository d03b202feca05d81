#pragma once

#include "gamedata/CarLook.h"
#include "gamedata/CarValues.h"

namespace vexa {

// Paints a car's body. The paint has three colours, a skin that says where each of them lies, and decals on top.
class CarPaint {
public:
    // Gives the body a paint of its own, as `look` says. Where the look chooses nothing, or something unknown, the
    // model's own colour or skin counts. `carShader` draws the paint in place of the usual shader.
    static void ApplyDefaultCosmetics(const CarValues& values, const CarLook& look, Object& chassis,
                                      const std::string& carShader = "");
    // Gives the body another paint before the player's eyes: the old one lies over it and fades away.
    static void FadeTo(const CarValues& values, const CarLook& look, Object& chassis);
    // Changes the paint that ApplyDefaultCosmetics gave the body. Where the look chooses nothing, or something unknown,
    // the paint stays as it is.
    static void ApplyCustomization(const CarValues& values, const CarLook& look, Object& chassis);
    // The name of the skin that a car of this model has when the player chooses none: "TEX_" and the skin's id.
    static std::string GetSplatMap(const CarValues& values);
};

}  // namespace vexa
