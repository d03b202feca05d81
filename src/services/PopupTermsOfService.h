#pragma once

#include "core/popups/PopupNotification.h"

namespace engine {
class Toggle;
}

namespace vexa {

// The first thing that a new player reads; it can only be left by agreeing.
class PopupTermsOfService : public PopupBase {
public:
    Ref<Text> inspPopUpMessage;
    Ref<Button> inspAgreeButton;
    Ref<Toggle> inspAgreeToggle;

    void Initialize(PopupBaseContent& content) override;
    void Deactivate() override;
    void OnBackPressed() override {}

    void OnAgreePressed();
    void OnTermsOfServicePressed();
    void OnPrivacyPolicyPressed();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspPopUpMessage", &PopupTermsOfService::inspPopUpMessage);
        type.Field("inspAgreeButton", &PopupTermsOfService::inspAgreeButton);
        type.Field("inspAgreeToggle", &PopupTermsOfService::inspAgreeToggle);
    }

private:
    PopupNotificationContent _content;
};

// False when nothing can be shown, not even a plain dialog in the popup's place.
bool ShowTermsOfService(std::function<void()> onAccept);

}  // namespace vexa
