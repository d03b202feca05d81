#pragma once

#include "core/popups/PopupBase.h"

namespace engine {
class Toggle;
}  // namespace engine

namespace vexa {

class LocalizedButton;
class LoginRow;

// The player's logins, what he has achieved, whether the game may notify him, and what he has agreed to.
class PopupServices : public PopupBase {
public:
    // The player's account at the game service of his device, and two buttons that work only while that account is
    // connected.
    Ref<LoginRow> Device;
    Ref<LocalizedButton> Achievements, Leaderboards;
    Ref<Toggle> Notifications;

    void OnCreated() override;
    void Initialize(PopupBaseContent& content) override;
    void ShowAchievements();
    void ShowLeaderboards();
    void ShowTerms();
    void ShowPrivacy();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Device", &PopupServices::Device);
        type.Field("Achievements", &PopupServices::Achievements);
        type.Field("Leaderboards", &PopupServices::Leaderboards);
        type.Field("Notifications", &PopupServices::Notifications);
    }
};

void ShowServices();

}  // namespace vexa
