#include "spare/services/LocalNotifications.h"

#include "core/values/Constants.h"
#include "engine/base/Preferences.h"
#include "services/NotificationManager.h"

namespace vexa {

static constexpr const char* Key = NotificationManager::NOTIFICATIONS_SCHEDULED;

bool LocalNotifications::NotificationsScheduled() { return engine::Preferences::GetString(Key) == Constants::TRUE; }

void LocalNotifications::SetNotificationsScheduled(bool on) {
    engine::Preferences::Set(Key, on ? Constants::TRUE : Constants::FALSE);
}

// Nothing is scheduled yet, so only the mark is taken back. Switching notifications off has done that already.
void LocalNotifications::CancelAllNotifications() {
    if (NotificationManager::NotificationsEnabled()) SetNotificationsScheduled(false);
}

}  // namespace vexa
