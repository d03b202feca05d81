#include "spare/services/LocalNotifications.h"

#include "core/values/Constants.h"
#include "engine/base/Preferences.h"
#include "services/NotificationManager.h"

namespace vexa {

// The game can't schedule notifications for later yet. It only keeps the mark that would say whether there are any.
static constexpr const char* Key = NotificationManager::NOTIFICATIONS_SCHEDULED;

bool LocalNotifications::NotificationsScheduled() { return engine::Preferences::GetString(Key) == Constants::TRUE; }

void LocalNotifications::SetNotificationsScheduled(bool on) {
    engine::Preferences::Set(Key, on ? Constants::TRUE : Constants::FALSE);
}

void LocalNotifications::CancelAllNotifications() {
    // Switching notifications off has already cleared the mark.
    if (!NotificationManager::NotificationsEnabled()) return;
    SetNotificationsScheduled(false);
}

}  // namespace vexa
