#include "spare/store/PopupTimedLootBox.h"

#include <cmath>

#include "backend/GameConfig.h"
#include "core/popups/Deny.h"
#include "core/ports/Ads.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "spare/store/ChestBuyout.h"

namespace vexa {

// The path of the popup's template starts in content/. It leads to timed-crate.json beside this file.
static const RegisterPopup<PopupTimedLootBox> registered("PopupTimedLootBox", "../src/spare/store/timed-crate");
static const RegisterCall<&PopupTimedLootBox::OnBuyWithAdsClicked> watches("PopupTimedLootBox.Watch");
static const RegisterCall<&PopupTimedLootBox::OnOpenWithTimeClicked> waitsForTime("PopupTimedLootBox.Wait");
static const RegisterCall<&PopupTimedLootBox::OnVIPOpenClicked> opens("PopupTimedLootBox.Open");

void PopupTimedLootBox::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupTimedLootBoxContent>(content);
    PopupOpenLootBoxes::Initialize(content);
}

void PopupTimedLootBox::OnOpenPopup(PopUpManager& manager) {
    PopupOpenLootBoxes::OnOpenPopup(manager);
    Start(RefreshEachSecond());
}

Routine PopupTimedLootBox::RefreshEachSecond() {
    for (;;) {
        RefreshContentDisplay();
        co_await RealSeconds(1);
    }
}

double PopupTimedLootBox::SecondsLeft() const {
    LootChestData& chest = *_content.LootBoxData;
    if (chest.ChestType == ChestTypes::Tutorial) return 0;
    if (chest.State() == LootChestStates::Unlocking) return TimeUtils::RemainingTime(chest.OpensAt());
    if (chest.State() != LootChestStates::Idle) return 0;
    const auto wait = static_cast<float>(chest.BaseData().BoxUnlockTime);
    if (!PlayerData::Self->Profile.IsVIP) return wait;
    const float factor = GameConfig::Economy.VIPChestOpeningTimeReduction;  // 0.5 halves the wait
    return std::ceil(factor * wait);
}

void PopupTimedLootBox::RefreshContentDisplay() {
    const double left = SecondsLeft();
    const int price = CalculateBuyoutCost(left);
    if (left > 0) {
        inspTimerText->Value = TextIcons::Clock + " " + TimeUtils::GetDuration(left);
        ShowPrice(price,
                  Localization::Translate("Popup/Chest Open/Now") + "  " + ToMoneyFormat(price, Gval::CURRENCY_HARD));
    } else {
        inspTimerText->Value = Localization::Translate("Chest/State/Ready");
        ShowPrice(price, Localization::Translate("General/Buttons/Open"));
    }
    const bool takesAd = left > 0 && _content.LootBoxData->BaseData().CanOpenWithAd;
    // VIPs open such a crate without the advertisement, and need no other button.
    const bool isFree = takesAd && PlayerData::Self->Profile.IsVIP;
    inspVIPOpenButton->SetActive(isFree);
    inspBuyWithCurrencyButton->Owner().SetActive(!isFree);
    // One button lets the crate's wait begin. When the wait has begun, the button for the advertisement takes its
    // place.
    const bool mayBeginWait = _content.OpenWithTimeAction && _content.LootBoxData->State() == LootChestStates::Idle;
    inspOpenWithTimeButton->SetActive(!isFree && mayBeginWait);
    inspBuyWithAdsButton->SetActive(!isFree && !mayBeginWait && takesAd && _content.PayWithAdsAction);
}

void PopupTimedLootBox::OnBuyWithCurrencyClicked() {
    if (!_content.PayWithCurrencyAction) return;
    if (!BuyOut(*_content.LootBoxData, SecondsLeft())) return Deny(inspBuyWithCurrencyButton->Owner());
    Open(_content.PayWithCurrencyAction);  // only opens the crate: BuyOut has taken the gems
}

void PopupTimedLootBox::OnBuyWithAdsClicked() {
    Ask<Ads>().ShowAd(AdPlacement::LootBoxOpening, [self = Ref<PopupTimedLootBox>(this)](ShowResult result) {
        if (!self || !self->_content.LootBoxData || result != ShowResult::Finished) return;
        StatsManager::Instance().UpdateStat(CumulativeStat(StatIds::CHEST_AD_OPEN, 1, "LootBoxOpening"));
        self->Open(self->_content.PayWithAdsAction);
    });
}

void PopupTimedLootBox::OnOpenWithTimeClicked() {
    if (_content.OpenWithTimeAction) _content.OpenWithTimeAction();
    RefreshContentDisplay();
}

// Both actions only open the crate, so VIPs get it for nothing.
void PopupTimedLootBox::OnVIPOpenClicked() {
    Open(_content.PayWithCurrencyAction ? _content.PayWithCurrencyAction : _content.PayWithAdsAction);
}

// `action` is a copy, as Deactivate empties the content.
void PopupTimedLootBox::Open(std::function<void()> action) {
    _content.PanelCloseExtraAction = nullptr;  // Deactivate would call it, as if the player left the crate closed
    Deactivate();
    if (action) action();
}

void PopupTimedLootBox::Deactivate() {
    const auto extraAction = _content.PanelCloseExtraAction;
    _content = {};
    PopupOpenLootBoxes::Deactivate();
    if (extraAction) extraAction();
}

void ShowPopupTimedLootBox(PopupTimedLootBoxContent content, PopupPriority priority) {
    content.ChestId = content.LootBoxData->Id;
    if (PopUpManager* manager = PopUpManager::Instance())
        manager->Show<PopupTimedLootBox>(std::make_shared<PopupTimedLootBoxContent>(std::move(content)), priority);
}

}  // namespace vexa
