#pragma once

#include <array>

#include "core/UseEngine.h"
#include "engine/sound/AudioSource.h"
#include "vehicle/drive/Drv_GroundMaterials.h"

namespace vexa {

// Plays how the tyres roll over the ground under them.
class TireSoundController : public Component {
public:
    Ref<AudioSource> Source;

    void Initialize(const std::vector<GroundMaterialFrictions>& frictions);
    // Despite its name no majority counts: of the grounds under the wheels it takes the last one in FrictionPresetEnum.
    FrictionPresetEnum GetMajoritySurface() const;
    const std::string& SurfaceTireSounds(FrictionPresetEnum kind) const {
        return _tireSurfaceSounds[static_cast<std::size_t>(kind)];
    }
    void UpdateSurfaceAudio(const std::vector<FrictionPresetEnum>& kinds);

    static void Describe(auto& type) { type.Field("AudioSource", &TireSoundController::Source); }

private:
    std::array<std::string, FrictionPresetCount> _tireSurfaceSounds;
    std::array<FrictionPresetEnum, 4> _tireSurfaces{};
};

}  // namespace vexa
