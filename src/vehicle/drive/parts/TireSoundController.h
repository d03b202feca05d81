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
    // The ground whose sound is heard. As soon as one wheel is off the road, this is the ground under that wheel,
    // although the name speaks of a majority.
    FrictionPresetEnum GetMajoritySurface() const;
    // The sound of tyres on that ground.
    const std::string& SurfaceTireSounds(FrictionPresetEnum kind) const {
        return _tireSurfaceSounds[static_cast<std::size_t>(kind)];
    }
    // Plays the sound for the grounds under the wheels: `kinds` has one for each wheel.
    void UpdateSurfaceAudio(const std::vector<FrictionPresetEnum>& kinds);

    static void Describe(auto& type) { type.Field("AudioSource", &TireSoundController::Source); }

private:
    std::array<std::string, FrictionPresetCount> _tireSurfaceSounds;
    std::array<FrictionPresetEnum, 4> _tireSurfaces{};  // the ground under each wheel
};

}  // namespace vexa
