#include "services/NotificationManager.h"

#include "core/popups/InGameNotificationPanel.h"
#include "core/values/Settings.h"

namespace vexa {

bool NotificationManager::NotificationsEnabled() { return Settings::NOTIFICATIONSENABLED.IsOn(); }

void NotificationManager::SetNotificationsEnabled(bool on) {
    Settings::NOTIFICATIONSENABLED.Set(on);
    // This preference says whether notifications are scheduled for a time when the game is closed. Switching on
    // schedules none, and so doesn't set it. No part of the game reads it yet.
    if (!on) engine::Preferences::Set(NOTIFICATIONS_SCHEDULED, Constants::FALSE);
}

void NotificationManager::ShowNews(std::string message, std::function<bool()> isPageOpen) {
    if (!NotificationsEnabled()) return;
    if (auto* notices = InGameNotificationPanel::Instance())
        notices->ShowNews(std::move(message), std::move(isPageOpen));
}

}  // namespace vexa
