#pragma once

#include <array>
#include <string>
#include <vector>

#include "gamedata/CarValues.h"

namespace vexa {

// The kinds of ground. The presets in a car's list have the same order.
enum class FrictionPresetEnum { TarmacDry, TarmacWet, Gravel, Grass, Sand, Snow, Ice, Generic, Wood, Water };
inline constexpr int FrictionPresetCount = 10;
inline constexpr std::string_view FrictionPresetNames[] = {"TarmacDry", "TarmacWet", "Gravel",  "Grass", "Sand",
                                                           "Snow",      "Ice",       "Generic", "Wood",  "Water"};
constexpr std::span<const std::string_view> NamesOf(FrictionPresetEnum) { return FrictionPresetNames; }

// Tells how well a tyre grips at each slip. The grip follows from a formula for tyres, the "magic formula". It is
// worked out once for some values of the slip, and `At` reads between them.
class FrictionPreset {
public:
    std::string name;
    Vector4 BCDE;  // the formula's stiffness, shape, peak and curvature

    FrictionPreset() : FrictionPreset("TarmacDry", {12.5f, 2.05f, 0.92f, 0.97f}) {}
    FrictionPreset(std::string presetName, Vector4 coefficients);
    explicit FrictionPreset(const FrictionValues& values) : FrictionPreset(values.Name, values.BCDE) {}

    // Returns the grip at this slip, as a share of the load on the tyre. The slip is clamped to 0..1.
    float At(float slip) const {
        const float place = Clamp01(slip) * (Samples - 1);
        const int left = static_cast<int>(place);
        const int right = left + 1 < Samples ? left + 1 : left;
        const float from = _curve[static_cast<std::size_t>(left)];
        return from + (_curve[static_cast<std::size_t>(right)] - from) * (place - static_cast<float>(left));
    }

    // The formula itself, from which the samples come.
    static float GetFrictionValue(float slip, Vector4 bcde);
    // The built-in presets, by FrictionPresetEnum; Water has none.
    static const std::vector<FrictionPreset>& FrictionPresetList();

private:
    static constexpr int Samples = 60;
    std::array<float, Samples> _curve;
};

}  // namespace vexa
