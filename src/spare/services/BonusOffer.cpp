#include "spare/services/BonusOffer.h"

#include "backend/GameConfig.h"
#include "core/values/EnvironmentSettings.h"

namespace vexa {

int BonusOffer::BonusOfferAdCooldown() {
    const auto set = GameConfig::RemoteSetting("BonusOfferCooldownInSeconds");
    return set && EnvironmentSettings::Active().IsProduction ? static_cast<int>(*set) : 120;
}

}  // namespace vexa
