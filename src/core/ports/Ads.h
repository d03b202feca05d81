#pragma once

#include <functional>

#include "core/UseEngine.h"
#include "core/ports/Port.h"

namespace vexa {

// Where the game offers an advertisement.
enum class AdPlacement {
    LootBoxOpening,
    BonusRaceReward,
    DailyDeal,
    TicketAd,
    InterstitialBetweenCups,
    TripleSeasonPoints,
};

enum class ShowResult { Finished, Skipped, Failed };

// Showing advertisements.
class Ads : public Port<Ads> {
public:
    // Called once the player has signed in.
    virtual void Initialize() {}
    virtual bool IsVideoAvailable(AdPlacement placement) { return false; }
    // Shows an advertisement that the player has asked for. The callback gives the reward if the result is Finished.
    virtual void ShowAd(AdPlacement placement, std::function<void(ShowResult)> callback) {
        callback(ShowResult::Failed);
    }
    // Calls `action` at once, or after an advertisement when one is due.
    virtual void ShowForcedAd(std::function<void()> action) { action(); }
    // Called when the player has taken or refused a bonus reward. The next forced advertisement is put off: the wait
    // for it begins anew.
    virtual void ResetAdTimers() {}
    // Whether a race may end with the offer of a bonus reward.
    virtual bool EligibleForBonusRewardAd() { return false; }
    // Asked on the way from a finished cup to the menu: whether ShowInterstitial will have something to show there.
    virtual bool CommercialBreakCheck() { return false; }
    // The menu stays behind its curtain until this has ended.
    virtual Routine ShowInterstitial() { co_return; }
    // Puts a product of the game's store onto the curtain's panel; false when there is none.
    virtual bool FillTransitionAd(Object& panel) { return false; }
};

}  // namespace vexa
