#pragma once

#include <functional>

#include "core/popups/PopUpManager.h"
#include "core/widgets/LocalizedButton.h"

namespace vexa {

// What a message is about. Only Error makes a difference.
enum class PopupNotifications {
    Custom = 0,
    Error = 1,  // has no X in the corner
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
    std::function<void()> AcknowledgementAction;
    std::function<void()> RetryAction;  // adds a second button for this; the first one then says "Leave Game"
    int ErrorType = NoErrorCode;        // a game server's error code to show
    bool BackCloses = false;            // the back key closes the message, for one that only explains something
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

// Shows a message in the loaded interface; false when that has no such popup.
bool ShowPopupNotification(PopupNotificationContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
