#pragma once

namespace vexa {

// Whether the game may tell the player something while it is closed. A desktop needs no more than the switch.
struct NotificationManager {
    static constexpr const char* NOTIFICATIONSENABLED = "NOTIFICATIONSENABLED";
    static constexpr const char* NOTIFICATIONS_SCHEDULED = "NOTIFICATIONS_SCHEDULED";

    static bool NotificationsEnabled();
    static void SetNotificationsEnabled(bool on);
};

}  // namespace vexa
