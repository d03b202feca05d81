#pragma once

#include <functional>

#include "core/popups/PopupBase.h"

namespace engine {
class Text;
class Toggle;
}  // namespace engine

namespace vexa {

class LocalizedButton;

// The player's logins, what he has achieved, whether the game may notify him, and what he has agreed to.
class PopupServices : public PopupBase {
public:
    Ref<LocalizedButton> Social, Device;
    Ref<LocalizedButton> Achievements, Leaderboards;  // of the device's service
    Ref<Text> FacebookReward;                         // for the first connection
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
        type.Field("Achievements", &PopupServices::Achievements);
        type.Field("Leaderboards", &PopupServices::Leaderboards);
        type.Field("FacebookReward", &PopupServices::FacebookReward);
        type.Field("Notifications", &PopupServices::Notifications);
    }

private:
    void AskToDisconnect(std::function<void()> disconnect);
};

void ShowServices();

}  // namespace vexa
