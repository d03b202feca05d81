#pragma once

#include <cstdint>

namespace vexa {

// When the player last had a bonus offered for an advertisement, and how long the next one waits.
class BonusOffer {
public:
    int BonusOfferAdCooldown = 120;  // seconds

    // What this device remembers; in production the cooldown can be set from outside.
    BonusOffer();

    // No rule allows a bonus yet.
    bool EligibleForBonusRewardAd() const { return false; }
    // Server time; 0 for never.
    std::int64_t LastBonusRewardAdPlayed() const { return _lastOffer; }
    // It was taken or refused: that also puts off the next forced advertisement.
    void ResetAdTimers();

private:
    void SetBonusOfferCooldown(std::int64_t serverTime);

    std::int64_t _lastOffer;
};

}  // namespace vexa
