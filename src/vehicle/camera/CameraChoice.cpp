/*
 * Keeps the player's camera distance as an index in the preferences and looks up its factor in the
 * settings.
 */
#include "vehicle/camera/CameraChoice.h"

#include <algorithm>

#include "engine/base/Preferences.h"
#include "vehicle/drive/Drv_Settings.h"

namespace vexa {

static constexpr const char* Key = "CameraDistance";
static constexpr int Usual = 1;  // the index of the distance for a player who hasn't chosen one

int CameraChoice::Index() {
    const int last = static_cast<int>(Drv_Settings::Instance().cameraDistances.size()) - 1;
    // Set() stores an index unchecked, so with three distances a stored 7 becomes 2 here.
    return std::clamp(Preferences::Has(Key) ? Preferences::GetInt(Key) : Usual, 0, std::max(0, last));
}

void CameraChoice::Set(int index) { Preferences::Set(Key, index); }

float CameraChoice::DistanceFactor() {
    const std::vector<float>& factors = Drv_Settings::Instance().cameraDistances;
    // Index() is 0 even for an empty list, which has no such element.
    return factors.empty() ? 1 : factors[static_cast<std::size_t>(Index())];
}

}  // namespace vexa
