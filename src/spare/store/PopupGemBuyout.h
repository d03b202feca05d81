#pragma once

#include "core/popups/PopUpManager.h"

namespace vexa {

struct PopupGemBuyoutContent : PopupBaseContent {
    int BuyoutPrice = 0;  // gems
    std::function<void()> ConfirmationAction;
    std::function<void()> CancelAction;
};

// Asks the player whether he pays gems to end a wait. Taking the gems is up to ConfirmationAction.
class PopupGemBuyout : public PopupBase {
public:
    Ref<Object> inspCancelButton, inspConfirmButton;
    Ref<Text> inspButtonText;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void Deactivate() override;
    void ConfirmationButtonClick();
    void CancelButtonClick();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspCancelButton", &PopupGemBuyout::inspCancelButton);
        type.Field("inspConfirmButton", &PopupGemBuyout::inspConfirmButton);
        type.Field("inspButtonText", &PopupGemBuyout::inspButtonText);
    }

private:
    PopupGemBuyoutContent _content;
};

void ShowPopupGemBuyout(PopupGemBuyoutContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
