#include "vehicle/drive/FrictionPreset.h"

#include <cmath>

namespace vexa {

FrictionPreset::FrictionPreset(std::string presetName, Vector4 coefficients)
    : name(std::move(presetName)), BCDE(coefficients) {
    for (int i = 0; i < Samples; ++i)
        _curve[static_cast<std::size_t>(i)] = GetFrictionValue(static_cast<float>(i) / (Samples - 1), BCDE);
}

// The magic formula for tyres. Its factors B, C, D and E are the stiffness, the shape, the peak and the curvature.
float FrictionPreset::GetFrictionValue(float slip, Vector4 bcde) {
    const float x = bcde.X * std::abs(slip);
    return bcde.Z * std::sin(bcde.Y * std::atan(x - bcde.W * (x - std::atan(x))));
}

const std::vector<FrictionPreset>& FrictionPreset::FrictionPresetList() {
    static const std::vector<FrictionPreset> presets = [] {
        std::vector<FrictionPreset> made;
        const auto defaults = CarValues();
        for (const FrictionValues& values : defaults.Frictions) made.emplace_back(values);
        made.emplace_back("Wood", made[0].BCDE);  // grips like the first preset, dry tarmac
        return made;
    }();
    return presets;
}

}  // namespace vexa
