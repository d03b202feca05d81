#pragma once

#include "player/record/LootChestData.h"
#include "store/crates/PopupOpenLootBoxes.h"

namespace vexa {

// The inherited PayWithCurrencyAction only opens the crate here: this popup takes the gems itself.
struct PopupTimedLootBoxContent : PopupOpenLootBoxesContent {
    LootChestData* LootBoxData = nullptr;         // the player's own, which outlives the popup
    std::function<void()> PayWithAdsAction;       // opens it after an advertisement, if its kind allows that
    std::function<void()> OpenWithTimeAction;     // lets its wait begin
    std::function<void()> PanelCloseExtraAction;  // called when the player leaves the crate closed
};

// A crate that takes its time: the player lets the wait begin, buys it out or watches an advertisement. VIPs wait
// less, or not at all.
class PopupTimedLootBox : public PopupOpenLootBoxes {
public:
    Ref<Object> inspBuyWithAdsButton, inspOpenWithTimeButton, inspVIPOpenButton;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void Deactivate() override;
    void OnBuyWithCurrencyClicked() override;
    void OnBuyWithAdsClicked();
    void OnOpenWithTimeClicked();
    void OnVIPOpenClicked();

    static void Describe(auto& type) {
        PopupOpenLootBoxes::Describe(type);
        type.Field("inspBuyWithAdsButton", &PopupTimedLootBox::inspBuyWithAdsButton);
        type.Field("inspOpenWithTimeButton", &PopupTimedLootBox::inspOpenWithTimeButton);
        type.Field("inspVIPOpenButton", &PopupTimedLootBox::inspVIPOpenButton);
    }

protected:
    double SecondsLeft() const override;

private:
    void Open(std::function<void()> action);

    PopupTimedLootBoxContent _content;
};

void ShowPopupTimedLootBox(PopupTimedLootBoxContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
