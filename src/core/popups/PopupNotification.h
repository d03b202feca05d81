#pragma once

#include <functional>

#include "core/popups/PopUpManager.h"

namespace vexa {

enum class PopupNotifications {
    Custom = 0,
    Error = 1,  // can only be left by its acknowledge button
    ItemFavorite = 2,
    FuseAlreadySelected = 3,
    ItemAtMaxLevel = 4,
    CantAffordPurchase = 5,
    NotOfSameType = 6,
};

struct PopupNotificationContent : PopupBaseContent {
    static constexpr int NoErrorCode = 1000;

    PopupNotifications Type = PopupNotifications::Custom;
    std::string Message;
    std::string Title;  // empty: "Failed" in the player's language
    std::function<void()> AcknowledgementAction;
    int ErrorType = NoErrorCode;  // a game server's error code to show
};

// A message with one button.
class PopupNotification : public PopupBase {
public:
    Ref<Text> inspPopUpMessage;
    Ref<Text> inspErrorCode;
    Ref<Object> inspExitButton;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void ClearUI() override;
    void Deactivate() override;
    void OnBackPressed() override {}

    void OnOkClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspPopUpMessage", &PopupNotification::inspPopUpMessage);
        type.Field("inspErrorCode", &PopupNotification::inspErrorCode);
        type.Field("inspExitButton", &PopupNotification::inspExitButton);
    }

private:
    PopupNotificationContent _content;
};

// Shows a message in the loaded interface; false when that has no such popup.
bool ShowPopupNotification(PopupNotificationContent content, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
