#include "spare/services/BonusOffer.h"

#include "backend/GameConfig.h"
#include "core/ports/Ads.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"

namespace vexa {

static constexpr const char* LastBonusOfferClaimed = "LastBonusOfferClaimed";

BonusOffer::BonusOffer() : _lastOffer(Preferences::GetTime(LastBonusOfferClaimed)) {
    const auto cooldown = GameConfig::RemoteSetting("BonusOfferCooldownInSeconds");
    if (cooldown && EnvironmentSettings::Active().IsProduction) BonusOfferAdCooldown = static_cast<int>(*cooldown);
}

void BonusOffer::ResetAdTimers() {
    Ask<Ads>().ResetAdTimers();
    SetBonusOfferCooldown(TimeUtils::CurrentTime());
}

void BonusOffer::SetBonusOfferCooldown(std::int64_t serverTime) {
    _lastOffer = serverTime;
    Preferences::Set(LastBonusOfferClaimed, serverTime);
    Preferences::Save();
}

}  // namespace vexa
