#pragma once

#include <cstdint>
#include <string>

namespace vexa {

// The game's clock: the server's time at the last handshake plus the seconds since. Everything that the
// player waits for is kept in these unix seconds; the device's own clock doesn't matter.
class TimeUtils {
public:
    static constexpr int HOUR_AS_SECONDS = 3600;
    static constexpr int DAY_AS_SECONDS = 86400;
    static constexpr int HALF_DAY_AS_SECONDS = 43200;

    static void SaveServerTime(std::int64_t serverTime);
    static std::int64_t CurrentTime();
    static std::int64_t CalculateTargetTime(int waitingTime) { return CurrentTime() + waitingTime; }
    // Called when a stored time lies further ahead than any wait lasts: the clock was fast when the time was stored, or
    // is slow now. Returns the moment at which the game first noticed that. The wait begins anew at that moment. The
    // stored time isn't changed, as the clock may be put right.
    static std::int64_t SetBackAt();
    // The latest time that any handshake on this device has told. CurrentTime is below it when the server's clock was
    // set back.
    static std::int64_t LatestShown();
    // The end of a wait: `kept`, unless that is further ahead than `waitingTime` allows. Not to be stored: see
    // SetBackAt.
    static std::int64_t NoFurtherThan(int waitingTime, std::int64_t kept);
    // The end of a day: `kept`, unless that is later than the next midnight. Not to be stored either.
    static std::int64_t EndOfDay(std::int64_t kept);
    // Seconds; negative once passed.
    static double RemainingTime(std::int64_t finishTime) { return static_cast<double>(finishTime - CurrentTime()); }
    // The same as a whole number.
    static std::int64_t RemainingTimeInSeconds(std::int64_t finishTime) { return finishTime - CurrentTime(); }
    // As the last handshake has told it: it stands still until the next one.
    static std::int64_t GetServerTime() { return _serverTime; }
    // The midnight (UTC) that comes next.
    static std::int64_t GetNextResetServerTime();

    // The device's clock, in whole seconds since 1970.
    static std::int64_t UnixTimeNow();
    // Whole seconds from the beginning of 1970 to a date and time in UTC.
    static std::int64_t UnixTimeConvert(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    // For developers, in seconds: it counts only while cheats are active.
    static inline int timeOffset = 0;
    static void SkipTimeToNextDay() { timeOffset += DAY_AS_SECONDS; }
    static void SkipTime(double seconds) { timeOffset += static_cast<int>(seconds); }

    // A duration as the player reads it: "2h 5m", " 45s"; ":0m" when over.
    static std::string GetTimeHHMMSS(double seconds);
    // A duration for the middle of a line, in the player's language and without blanks around it: "3d 4h", "2h 05m",
    // "45s".
    static std::string GetDuration(double seconds);

private:
    static inline std::int64_t _serverTime = 0;
    static inline int _synchedAt = 0;  // whole seconds from the game's start to the last handshake
    static inline std::int64_t _setBackAt = 0;
};

}  // namespace vexa
