#pragma once

#include <functional>
#include <string>

namespace vexa {

// Whether the game may tell the player what he hasn't asked for, and the way in which it does.
struct NotificationManager {
    // The preference that says whether the device has notifications to show later. The game schedules none yet, so it
    // only ever sets this to false.
    static constexpr const char* NOTIFICATIONS_SCHEDULED = "NOTIFICATIONS_SCHEDULED";

    static bool NotificationsEnabled();
    static void SetNotificationsEnabled(bool on);
    // Shows nothing while notifications are switched off, or while the page that the news belong to isn't open.
    static void ShowNews(std::string message, std::function<bool()> isPageOpen = [] { return true; });
};

}  // namespace vexa
