/*
 * Answers a refused action with a sound, and adds a message or a shake where the caller asks for
 * one.
 */
#include "core/popups/Deny.h"

#include "core/popups/InGameNotificationPanel.h"
#include "core/sound/SoundManager.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

void Deny(const std::string& reason) {
    SoundManager::PlayUISound("UI_main_btn_denied");
    // Without a reason, the panel isn't looked up. Without a panel, only the sound is left.
    InGameNotificationPanel* notices = reason.empty() ? nullptr : InGameNotificationPanel::Instance();
    if (notices) notices->ShowNonTranslatedNotification(reason);
}

void Deny(Object& touched, const std::string& reason, float degrees) {
    Deny(reason);
    constexpr float Duration = 0.4f;  // seconds
    constexpr int Swings = 6;
    PunchRotation(touched, {0, 0, degrees}, Duration, Swings);
}

}  // namespace vexa
