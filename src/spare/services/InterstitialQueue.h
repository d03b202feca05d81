#pragma once

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "player/record/PlayerProgression.h"

namespace vexa {

// The kinds of commercial breaks that come after one race, the next race and so on. Players who have bought a pack have
// another list.
inline const std::vector<InterstitialType>& InterstitialQueue(PlayerProgression& player) {
    const bool hasBought = player.HasModifier(Constants::MODIFIER_BUNDLE_PURCHASED);
    return hasBought ? GameConfig::Economy.BundlePurchaserAdCycle : GameConfig::Economy.NormalAdCycle;
}

}  // namespace vexa
