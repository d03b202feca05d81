#pragma once

namespace vexa {

// Whether this device is to remind the player of the game while it is closed. Nothing is scheduled yet.
struct LocalNotifications {
    enum class NotificationType {
        Test,
        TenMins,
        HalfHour,
        FourHours,
        TwentyfourHours,
        LootBoxUnlockFinished,
        NoLootBoxesOpening,
        FreeChestAvailable,
        EventEnding,
    };
    // Seconds until it comes.
    enum class NotificationTime {
        FiveMins = 300,
        TenMins = 600,
        HalfHour = 2400,  // 40 minutes in fact
        FourHours = 14400,
        TwentyFourHours = 86400
    };

    static bool NotificationsScheduled();
    static void SetNotificationsScheduled(bool on);
    // Does so only while the player wants notifications.
    static void CancelAllNotifications();
};

}  // namespace vexa
