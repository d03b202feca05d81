#include "vehicle/drive/parts/TireSoundController.h"

#include <algorithm>

#include "core/sound/SoundManager.h"

namespace vexa {

static RegisterComponent<TireSoundController> registered("TireSoundController");

void TireSoundController::Initialize(const std::vector<GroundMaterialFrictions>& frictions) {
    for (const GroundMaterialFrictions& entry : frictions)
        _tireSurfaceSounds[static_cast<std::size_t>(entry.FrictionEnum)] = entry.TireSound;
}

FrictionPresetEnum TireSoundController::GetMajoritySurface() const {
    // This isn't the ground under most wheels: one wheel off the road is enough. Tarmac has the lowest numbers, so the
    // highest number belongs to a wheel off the road, if there is one.
    return *std::max_element(_tireSurfaces.begin(), _tireSurfaces.end());
}

void TireSoundController::UpdateSurfaceAudio(const std::vector<FrictionPresetEnum>& kinds) {
    if (!SoundManager::SoundsEnabled() || !Source) return;
    std::copy_n(kinds.begin(), std::min(kinds.size(), _tireSurfaces.size()), _tireSurfaces.begin());
    const std::string& clip = SurfaceTireSounds(GetMajoritySurface());
    if (Source->Clip == clip && Source->IsPlaying()) return;
    Source->Clip = clip;
    Source->Play();
}

}  // namespace vexa
