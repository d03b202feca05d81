#pragma once

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "player/record/PlayerProgression.h"

namespace vexa {

// The kinds of commercial breaks between races, in their order. Players who have bought a bundle have their own list.
inline const std::vector<InterstitialType>& InterstitialQueue(PlayerProgression& player) {
    const bool hasBought = player.HasModifier(Constants::MODIFIER_BUNDLE_PURCHASED);
    return hasBought ? GameConfig::Economy.BundlePurchaserAdCycle : GameConfig::Economy.NormalAdCycle;
}

}  // namespace vexa
