#pragma once

#include "core/popups/PopupBase.h"

namespace engine {
class Toggle;
}

namespace vexa {

class LocalizedButton;

// The player's logins, what he has achieved, whether the game may notify him, and what he has agreed to.
class PopupServices : public PopupBase {
public:
    Ref<LocalizedButton> Social, Device;
    Ref<Toggle> Notifications;

    void OnCreated() override;
    void Initialize(PopupBaseContent& content) override;
    void Refresh();
    void UseSocial();
    void UseDevice();
    void ShowAchievements();
    void ShowLeaderboards();
    void ShowTerms();
    void ShowPrivacy();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Social", &PopupServices::Social);
        type.Field("Device", &PopupServices::Device);
        type.Field("Notifications", &PopupServices::Notifications);
    }
};

void ShowServices();

}  // namespace vexa
