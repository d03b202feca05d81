#pragma once

#include "player/record/LootChestData.h"
#include "store/crates/PopupOpenLootBoxes.h"

namespace vexa {

// The crate that the popup shows, and what its buttons do. PopupTimedLootBox takes the gems itself, so the inherited
// PayWithCurrencyAction only has to open the crate.
struct PopupTimedLootBoxContent : PopupOpenLootBoxesContent {
    LootChestData* LootBoxData = nullptr;         // the crate in the player's record, which outlives the popup
    std::function<void()> PayWithAdsAction;       // opens the crate after an advertisement, if the crate allows that
    std::function<void()> OpenWithTimeAction;     // lets the crate's wait begin
    std::function<void()> PanelCloseExtraAction;  // called when the player leaves the crate closed
};

// The popup of a crate that opens only after a wait. The player lets the wait begin, or pays gems or watches an
// advertisement to open the crate at once. The less of the wait is left, the fewer gems that costs. VIPs wait less.
// Where others watch an advertisement, VIPs need none.
class PopupTimedLootBox : public PopupOpenLootBoxes {
public:
    Ref<Text> inspTimerText;
    Ref<Object> inspBuyWithAdsButton, inspOpenWithTimeButton, inspVIPOpenButton;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void OnOpenPopup(PopUpManager& manager) override;
    void Deactivate() override;
    void OnBuyWithCurrencyClicked() override;
    void OnBuyWithAdsClicked();
    void OnOpenWithTimeClicked();
    void OnVIPOpenClicked();

    static void Describe(auto& type) {
        PopupOpenLootBoxes::Describe(type);
        type.Field("inspTimerText", &PopupTimedLootBox::inspTimerText);
        type.Field("inspBuyWithAdsButton", &PopupTimedLootBox::inspBuyWithAdsButton);
        type.Field("inspOpenWithTimeButton", &PopupTimedLootBox::inspOpenWithTimeButton);
        type.Field("inspVIPOpenButton", &PopupTimedLootBox::inspVIPOpenButton);
    }

private:
    double SecondsLeft() const;
    Routine RefreshEachSecond();
    void Open(std::function<void()> action);

    PopupTimedLootBoxContent _content;
};

void ShowPopupTimedLootBox(PopupTimedLootBoxContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
