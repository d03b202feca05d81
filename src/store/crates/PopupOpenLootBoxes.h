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
    int Price = 0;                                // in gems
    std::function<void()> PayWithCurrencyAction;  // takes the gems and opens the crate
};

// Shows what a crate from the shop may hold, and what it costs.
class PopupOpenLootBoxes : public PopupBase {
public:
    Ref<Image> inspLootBoxSprite;
    Ref<Text> CrateName;
    Ref<Text> inspCardsInTotal;
    Ref<Text> Description;
    Ref<Object> inspLootBoxContents;
    Ref<LocalizedButton> inspBuyWithCurrencyButton;
    std::string ContentItem = "widgets/rewards/crate-content";  // the template of a line in inspLootBoxContents

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void Deactivate() override;
    virtual void OnBuyWithCurrencyClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspLootBoxSprite", &PopupOpenLootBoxes::inspLootBoxSprite);
        type.Field("CrateName", &PopupOpenLootBoxes::CrateName);
        type.Field("inspCardsInTotal", &PopupOpenLootBoxes::inspCardsInTotal);
        type.Field("Description", &PopupOpenLootBoxes::Description);
        type.Field("inspLootBoxContents", &PopupOpenLootBoxes::inspLootBoxContents);
        type.Field("inspBuyWithCurrencyButton", &PopupOpenLootBoxes::inspBuyWithCurrencyButton);
        type.Field("ContentItem", &PopupOpenLootBoxes::ContentItem);
    }

protected:
    // Writes `text` on the button for buying. The button is red when the player has fewer than `gems`.
    void ShowPrice(int gems, const std::string& text);

private:
    PopupOpenLootBoxesContent _content;
};

void ShowPopupOpenLootBox(PopupOpenLootBoxesContent content);

}  // namespace vexa
