#pragma once

#include <functional>

#include "core/popups/PopUpManager.h"

namespace vexa {

// What a question is about. It changes nothing that the player sees: the buttons' colours follow ConfirmIsRed.
enum class PopupConfirmations { Custom = 0, GemToCoinConversion = 1, Quit = 2, UnlinkAccount = 3 };

struct PopupConfirmationContent : PopupBaseContent {
    PopupConfirmations Type = PopupConfirmations::Custom;
    std::string Message;
    // True when confirming ends or removes something, as when the player deletes a track. Then the cancel button is the
    // green one, which invites him to press it.
    bool ConfirmIsRed = false;
    std::function<void()> ConfirmationAction;
    std::function<void()> CancelAction;  // may be empty; the popup closes anyway
};

// A question with a confirm and a cancel button.
class PopupConfirmation : public PopupBase {
public:
    Ref<Text> inspPopUpMessage;
    Ref<Object> inspConfirmButton;
    Ref<Object> inspCancelButton;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void ClearUI() override;
    void Deactivate() override;
    void OnBackPressed() override;  // cancels

    void ConfirmationButtonClick();
    void CancelButtonClick();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspPopUpMessage", &PopupConfirmation::inspPopUpMessage);
        type.Field("inspConfirmButton", &PopupConfirmation::inspConfirmButton);
        type.Field("inspCancelButton", &PopupConfirmation::inspCancelButton);
    }

private:
    PopupConfirmationContent _content;
};

// Shows the question. Returns false when the loaded interface has no popup for questions.
bool ShowPopupConfirmation(PopupConfirmationContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
