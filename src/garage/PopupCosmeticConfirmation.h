#pragma once

#include "core/popups/PopUpManager.h"

namespace vexa {

struct PopupCosmeticConfirmationContent : PopupBaseContent {
    std::string Message;
    // The skin and paints that the popup shows. These are the ones that cost a card. If none of them does, the car only
    // gets its factory look back, and the popup shows everything that changes.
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
