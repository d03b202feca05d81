#pragma once

namespace vexa {

// Reminders that this device would show while the game is closed. The game can't schedule any yet. It only keeps a mark
// that would say whether some are scheduled.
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
    // Seconds until the reminder comes.
    enum class NotificationTime {
        FiveMins = 300,
        TenMins = 600,
        HalfHour = 2400,  // 40 minutes in fact
        FourHours = 14400,
        TwentyFourHours = 86400
    };

    static bool NotificationsScheduled();
    static void SetNotificationsScheduled(bool on);
    // Does nothing when the player has switched notifications off.
    static void CancelAllNotifications();
};

}  // namespace vexa
