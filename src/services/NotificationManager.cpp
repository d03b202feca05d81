#include "services/NotificationManager.h"

#include "core/popups/InGameNotificationPanel.h"
#include "core/values/Constants.h"
#include "engine/base/Preferences.h"

namespace vexa {

bool NotificationManager::NotificationsEnabled() {
    return engine::Preferences::GetString(NOTIFICATIONSENABLED, Constants::TRUE) == Constants::TRUE;
}

void NotificationManager::SetNotificationsEnabled(bool on) {
    engine::Preferences::Set(NOTIFICATIONSENABLED, std::string(on ? Constants::TRUE : Constants::FALSE));
    if (!on) engine::Preferences::Set(NOTIFICATIONS_SCHEDULED, std::string(Constants::FALSE));
}

void NotificationManager::ShowNews(std::string message, std::function<bool()> isPageOpen) {
    if (!NotificationsEnabled()) return;
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowNews(std::move(message), std::move(isPageOpen));
}

}  // namespace vexa
