#pragma once

#include <functional>
#include <string>

namespace vexa {

// Notifications tell the player something that he hasn't asked for: for example, that he was paid for yesterday's
// objectives. He can switch notifications off.
struct NotificationManager {
    static bool NotificationsEnabled();
    static void SetNotificationsEnabled(bool on);
    // Shows the message as soon as the player isn't busy; never when notifications are off. `isPageOpen` is for news
    // that belong to one page: they wait until it returns true.
    static void ShowNews(std::string message, std::function<bool()> isPageOpen = [] { return true; });

    // The name of a preference: whether the device is to show notifications later, while the game is closed. No part of
    // the game asks for that yet. `LocalNotifications`, in src/spare, is made for it.
    static constexpr const char* NOTIFICATIONS_SCHEDULED = "NOTIFICATIONS_SCHEDULED";
};

}  // namespace vexa
