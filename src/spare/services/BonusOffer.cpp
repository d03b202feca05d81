/*
 * Gives the wait between advertisement bonuses: 120 seconds outside production, else the remote
 * setting, or 120 when that is absent.
 */
#include "spare/services/BonusOffer.h"

#include "backend/GameConfig.h"
#include "core/values/EnvironmentSettings.h"

namespace vexa {

int BonusOffer::BonusOfferAdCooldown() {
    constexpr int Usual = 120;  // seconds
    if (!EnvironmentSettings::Active().IsProduction) return Usual;
    return static_cast<int>(GameConfig::RemoteSetting("BonusOfferCooldownInSeconds").value_or(Usual));
}

}  // namespace vexa
