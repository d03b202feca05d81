#pragma once

#include "core/popups/PopUpManager.h"
#include "gamedata/ChestAssetData.h"

namespace engine {
class Image;
}

namespace vexa {

class LocalizedButton;

// One line of a crate's content.
class UILootBoxContentItem : public Component {
public:
    Ref<Image> inspItemIcon;
    Ref<Text> inspAmountText;

    static void Describe(auto& type) {
        type.Field("inspItemIcon", &UILootBoxContentItem::inspItemIcon);
        type.Field("inspAmountText", &UILootBoxContentItem::inspAmountText);
    }
};

struct PopupOpenLootBoxesContent : PopupBaseContent {
    std::string ChestId;
    std::int64_t ReadyTime = 0;  // when the crate becomes ready by itself, on the server's clock
    int Price = 0;               // gems for a crate from the shop; 0 for one that becomes ready by itself
    std::function<void()> PayWithCurrencyAction;  // takes the gems and opens the crate
};

// Shows what a crate may hold, and what it costs to open it now. A crate from the shop has a fixed price. Any other
// crate will be ready by itself after a time: the less of that time is left, the lower is its price.
class PopupOpenLootBoxes : public PopupBase {
public:
    Ref<Image> inspLootBoxSprite;
    Ref<Text> CrateName;
    Ref<Text> inspCardsInTotal;
    Ref<Text> Description;
    Ref<Text> inspTimerText;
    Ref<Object> inspLootBoxContents;
    Ref<LocalizedButton> inspBuyWithCurrencyButton;
    std::string ContentItem = "widgets/rewards/crate-content";  // the template of a line in inspLootBoxContents

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void OnOpenPopup(PopUpManager& manager) override;
    void Deactivate() override;
    virtual void OnBuyWithCurrencyClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspLootBoxSprite", &PopupOpenLootBoxes::inspLootBoxSprite);
        type.Field("CrateName", &PopupOpenLootBoxes::CrateName);
        type.Field("inspCardsInTotal", &PopupOpenLootBoxes::inspCardsInTotal);
        type.Field("Description", &PopupOpenLootBoxes::Description);
        type.Field("inspTimerText", &PopupOpenLootBoxes::inspTimerText);
        type.Field("inspLootBoxContents", &PopupOpenLootBoxes::inspLootBoxContents);
        type.Field("inspBuyWithCurrencyButton", &PopupOpenLootBoxes::inspBuyWithCurrencyButton);
        type.Field("ContentItem", &PopupOpenLootBoxes::ContentItem);
    }

protected:
    virtual double SecondsLeft() const;

private:
    Routine RefreshEachSecond();
    bool IsFromShop() const { return _content.Price > 0; }
    int Price() const;

    PopupOpenLootBoxesContent _content;
};

void ShowPopupOpenLootBox(PopupOpenLootBoxesContent content);

}  // namespace vexa
