/*
 * Computes a tyre's grip from its slip by Pacejka's magic formula, with one set of coefficients
 * for each kind of ground.
 */
#include "vehicle/FrictionPreset.h"

#include <cmath>

namespace vexa {

FrictionPreset::FrictionPreset(std::string presetName, Vector4 coefficients)
    : name(std::move(presetName)), BCDE(coefficients) {
    // Dividing by Samples - 1 makes the table include both ends, slip 0 and slip 1.
    for (int i = 0; i < Samples; ++i)
        _curve[static_cast<std::size_t>(i)] = GetFrictionValue(static_cast<float>(i) / (Samples - 1), BCDE);
}

float FrictionPreset::GetFrictionValue(float slip, Vector4 bcde) {
    const float x = bcde.X * std::abs(slip);
    // X, Y, Z and W are B, C, D and E. As a sine stays within 1, Z caps the grip: Ice can't exceed
    // 0.1.
    return bcde.Z * std::sin(bcde.Y * std::atan(x - bcde.W * (x - std::atan(x))));
}

const std::vector<FrictionPreset>& FrictionPreset::FrictionPresetList() {
    static const std::vector<FrictionPreset> presets = {
        {"TarmacDry", {12.5f, 2.05f, 0.92f, 0.97f}},
        {"TarmacWet", {13.2f, 2.35f, 0.82f, 1}},
        {"Gravel", {7, 1.65f, 0.6f, 0.4f}},
        {"Grass", {6, 1.3f, 0.45f, 0.4f}},
        {"Sand", {7, 1.2f, 0.5f, 0.5f}},
        {"Snow", {9, 1.1f, 0.5f, 0.9f}},
        {"Ice", {4, 2, 0.1f, 1}},
        {"Generic", {8, 1.9f, 0.8f, 0.99f}},
        {"Wood", {12.5f, 2.05f, 0.92f, 0.97f}},
    };
    return presets;
}

}  // namespace vexa
