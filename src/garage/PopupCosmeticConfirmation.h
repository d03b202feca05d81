#pragma once

#include "core/popups/PopUpManager.h"
#include "gamedata/CardTypes.h"

namespace vexa {

struct PopupCosmeticConfirmationContent : PopupBaseContent {
    std::string Message;
    // Ids of the skin and paints that the popup shows: those that cost a card. When none does, the car only gets back
    // what it came with, and the popup shows that.
    std::vector<std::string> ItemIds;
    Sprite Car;  // as it will look with the new skin
    std::function<void()> ConfirmationAction;
};

// Asks before a car is painted, and shows which cards that takes.
class PopupCosmeticConfirmation : public PopupBase {
public:
    Ref<Text> inspPopUpMessage;
    Ref<Object> inspItemContainer;
    std::string ItemTemplate = "widgets/garage/cosmetic-item";

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void ClearUI() override;
    void Deactivate() override;

    void ConfirmationButtonClick();
    void CancelButtonClick() { Deactivate(); }

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspPopUpMessage", &PopupCosmeticConfirmation::inspPopUpMessage);
        type.Field("inspItemContainer", &PopupCosmeticConfirmation::inspItemContainer);
        type.Field("ItemTemplate", &PopupCosmeticConfirmation::ItemTemplate);
    }

private:
    PopupCosmeticConfirmationContent _content;
};

// False when the loaded interface has no such popup.
bool ShowPopupCosmeticConfirmation(PopupCosmeticConfirmationContent content);

}  // namespace vexa
