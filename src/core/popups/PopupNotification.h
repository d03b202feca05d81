#pragma once

#include <functional>

#include "core/popups/PopUpManager.h"
#include "core/widgets/LocalizedButton.h"

namespace vexa {

// What a message is about. The popup looks different only for Error: then it has no X in the corner.
enum class PopupNotifications {
    Custom = 0,
    Error = 1,
    ItemFavorite = 2,
    FuseAlreadySelected = 3,
    ItemAtMaxLevel = 4,
    CantAffordPurchase = 5,
    NotOfSameType = 6,
};

struct PopupNotificationContent : PopupBaseContent {
    static constexpr int NoErrorCode = 1000;

    PopupNotifications Type = PopupNotifications::Custom;
    std::string Message;  // may hold markup, unlike the title
    std::string Title;    // empty: "Failed" in the player's language
    // Called by the first button. That button says "OK", or "Leave Game" when the message also has the button "Retry".
    std::function<void()> AcknowledgementAction;
    // Called by the button "Retry". The message has this button only when RetryAction is set.
    std::function<void()> RetryAction;
    int ErrorType = NoErrorCode;  // a game server's error code to show
    // When this is true, the back key does the same as the first button. Otherwise it does nothing. Meant for messages
    // that only explain something.
    bool BackCloses = false;
};

// A message with one button, or with a second one to try again.
class PopupNotification : public PopupBase {
public:
    Ref<Text> inspPopUpMessage;
    Ref<Text> inspErrorCode;
    Ref<Object> inspExitButton;  // the X in the corner
    Ref<LocalizedButton> AcknowledgeButton;
    Ref<Object> RetryButton;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void ClearUI() override;
    void Deactivate() override;
    void OnBackPressed() override;

    void OnOkClicked();
    void OnRetryClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspPopUpMessage", &PopupNotification::inspPopUpMessage);
        type.Field("inspErrorCode", &PopupNotification::inspErrorCode);
        type.Field("inspExitButton", &PopupNotification::inspExitButton);
        type.Field("AcknowledgeButton", &PopupNotification::AcknowledgeButton);
        type.Field("RetryButton", &PopupNotification::RetryButton);
    }

private:
    void CloseAnd(std::function<void()> action);

    PopupNotificationContent _content;
};

// Shows a message. Returns false when the loaded user interface has no popup for messages.
bool ShowPopupNotification(PopupNotificationContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
