#include "store/HotOfferController.h"

#include "core/values/TextIcons.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "player/record/StatsManager.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"

namespace vexa {

static const RegisterComponent<HotOfferController> registered("HotOfferController");
static const RegisterCall<&HotOfferController::OnOfferButtonClick> opensOffer("HotOfferController.Open");

// Preference: the day of play from which the next offer may start.
static constexpr const char* DisabledUntilDay = "OfferDisabledUntilDay";
// Preference: exists when the running offer has already been shown to the player.
static constexpr const char* Shown = "ActiveOfferShown";

struct HotOffer {
    const char* Bundle;
    const char* EndTime;               // preference: when the running offer ends; it exists only while the offer runs
    const char* HasEnded;              // preference: exists once the offer has ended
    const char *LeftIcon, *RightIcon;  // on the button
};

static const HotOffer& Of(HotOfferType type) {
    static constexpr HotOffer offers[] = {
        {"", "", "", "", ""},  // of None
        {"hot_offer_starter", "StarterOfferActive", "StarterOfferExpired", "gem", "coin"},
        {"consumable_bundle_hot_offer_bundle_rally_fiora256rs", "LeagueOfferActive", "LeagueOfferExpired",
         "league-rally", "crate-rally"},
        {"hot_offer_seasonal", "SeasonalOfferActive", "SeasonalOfferExpired", "gems-large", "coins-large"},
    };
    return offers[static_cast<std::size_t>(type)];
}

static int DaysPlayed() { return static_cast<int>(StatsManager::Instance().Record()->DaysPlayed.Amount); }

HotOfferController* HotOfferController::Instance() { return FindTheOne<HotOfferController>(); }

void HotOfferController::OnEnabled() {
    if (!StatsManager::Instance().Record()) return;
    Initialize();
    // An offer is over once it is paid, not when the player has only looked at the price.
    Purchaser::Instance().OnPurchaseCompleted.RemoveOwner(this);
    Purchaser::Instance().OnPurchaseCompleted.Add(this, [this](const std::string& product) {
        if (product == Of(_type).Bundle) ExpireActiveOffer();
    });
    Start(CountDown());
}

void HotOfferController::Initialize() {
    _type = RunningOffer();
    if (_type == HotOfferType::None) {
        const HotOfferType due = DueOffer();
        if (due != HotOfferType::None) StartOffer(due);
    }
    SetUI();
}

// Only one offer runs at a time. If its time is up, it is ended here.
HotOfferType HotOfferController::RunningOffer() {
    for (const HotOfferType type : {HotOfferType::Starter, HotOfferType::League, HotOfferType::Seasonal}) {
        if (!Preferences::Has(Of(type).EndTime)) continue;
        // A wrong clock may have written a later end than an offer can have.
        _expiration = TimeUtils::EndOfWait(OfferLasts, Preferences::GetTime(Of(type).EndTime));
        if (TimeUtils::CurrentTime() < _expiration) return type;
        EndOffer(type);
        return HotOfferType::None;
    }
    return HotOfferType::None;
}

HotOfferType HotOfferController::DueOffer() {
    const StatsManager& stats = StatsManager::Instance();
    const int days = DaysPlayed();
    if (Preferences::Has(DisabledUntilDay) && days < Preferences::GetInt(DisabledUntilDay)) return HotOfferType::None;
    if (!stats.IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE)) return HotOfferType::None;
    // No offer runs when this is called. So an offer that hasn't ended yet has never begun.
    const auto isNew = [](HotOfferType type) { return !Preferences::Has(Of(type).HasEnded); };
    if (isNew(HotOfferType::League) && stats.Record()->RallyLeagueStats.CupsFinished > 0) return HotOfferType::League;
    if (isNew(HotOfferType::Starter) && days > 1) return HotOfferType::Starter;
    if (isNew(HotOfferType::Seasonal) && days > 4) return HotOfferType::Seasonal;
    return HotOfferType::None;
}

void HotOfferController::StartOffer(HotOfferType type) {
    _type = type;
    _expiration = TimeUtils::CurrentTime() + OfferLasts;
    Preferences::Delete(Shown);
    Preferences::Set(Of(type).EndTime, _expiration);
}

void HotOfferController::EndOffer(HotOfferType type) {
    Preferences::Delete(Of(type).EndTime);
    Preferences::Set(Of(type).HasEnded, "");
    Preferences::Set(DisabledUntilDay, DaysPlayed() + 1);
    _type = HotOfferType::None;
    _expiration = 0;
    SetUI();
}

void HotOfferController::ExpireActiveOffer() {
    if (_type != HotOfferType::None) EndOffer(_type);
}

void HotOfferController::SetUI() {
    if (!OfferButton) return;
    const IAPBundleItem* bundle = Purchaser::Instance().FindBundle(Of(_type).Bundle);
    OfferButton->SetActive(bundle != nullptr);
    if (!bundle) return;
    OfferText->Value = Localization::Translate(bundle->FloaterText);
    LeftIcon->Sprite = Of(_type).LeftIcon;
    RightIcon->Sprite = Of(_type).RightIcon;
}

bool HotOfferController::CheckForQueuedOffer() {
    if (_type == HotOfferType::None || Preferences::Has(Shown) || !Purchaser::Instance().IsInitialized()) return false;
    Preferences::Set(Shown, "");
    OnOfferButtonClick();
    return true;
}

void HotOfferController::OnOfferButtonClick() {
    if (_type == HotOfferType::None) return;
    PopupStoreOfferContent offer;
    offer.Product = Of(_type).Bundle;
    offer.ExpirationTime = _expiration;
    offer.IsInterstitial = true;  // so the popup has a button that leads to the whole shop
    ShowStoreOffer(std::move(offer));
}

Routine HotOfferController::CountDown() {
    for (;;) {
        if (_type != HotOfferType::None) {
            const double secondsLeft = TimeUtils::RemainingTime(_expiration);
            if (secondsLeft <= 0) EndOffer(_type);
            if (TimeLeft) TimeLeft->Value = TextIcons::Clock + TimeUtils::GetDuration(secondsLeft);
        }
        co_await RealSeconds(1);
    }
}

}  // namespace vexa
