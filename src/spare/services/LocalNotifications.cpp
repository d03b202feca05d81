#include "spare/services/LocalNotifications.h"

#include "core/values/Constants.h"
#include "engine/base/Preferences.h"
#include "services/NotificationManager.h"

namespace vexa {

// No notification is scheduled for later yet. There is only a mark in the preferences: it says whether any is.
static constexpr const char* Key = NotificationManager::NOTIFICATIONS_SCHEDULED;

bool LocalNotifications::NotificationsScheduled() { return engine::Preferences::GetString(Key) == Constants::TRUE; }

void LocalNotifications::SetNotificationsScheduled(bool on) {
    engine::Preferences::Set(Key, on ? Constants::TRUE : Constants::FALSE);
}

void LocalNotifications::CancelAllNotifications() {
    // When the player switches notifications off, that takes the mark back, too.
    if (!NotificationManager::NotificationsEnabled()) return;
    SetNotificationsScheduled(false);
}

}  // namespace vexa
