#pragma once

#include <limits>

#include "services/OrvelAdMediation.h"

namespace vexa {

// Where every screen asks for an advertisement. It decides when an advertisement must be seen before a race, and when
// one may be shown between race and menu.
class AdManager : public Ads {
public:
    explicit AdManager(std::unique_ptr<AdProvider> provider) : _mediation(std::move(provider)) {}

    void Initialize() override;
    bool IsVideoAvailable(AdPlacement placement) override;
    // Always calls back; with Failed when no advertisement is ready.
    void ShowAd(AdPlacement placement, std::function<void(ShowResult)> callback) override;
    // Calls `action`, which begins the next race: at once, or after an advertisement when one is due.
    void ShowForcedAd(std::function<void()> action) override;
    // Called when the player has taken or refused a bonus reward. Notes the time, and puts the next forced
    // advertisement off.
    void ResetAdTimers() override;
    // The unix second, by the server's clock, in which the player took or refused the latest bonus reward; 0 before the
    // first. Not used yet.
    static std::int64_t LastBonusRewardAdPlayed();
    // Decides whether a commercial break is due now. If it is, the next call of ShowInterstitial shows an
    // advertisement; otherwise that call does nothing. Returns true when a break is due and an advertisement is ready
    // for it.
    bool CommercialBreakCheck() override;
    Routine ShowInterstitial() override;
    // Shows a product of the game's store on the curtain's panel; false when it can't.
    bool FillTransitionAd(Object& panel) override;

private:
    void ResetForcedAdTimer();

    OrvelAdMediation _mediation;
    double _nextForcedAdTime = std::numeric_limits<double>::infinity();  // infinite until the player has signed in
    bool _isBreakApproved = false;
};

}  // namespace vexa
