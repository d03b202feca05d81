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
    // When a wait of `waitingTime` seconds ends: at `storedEnd`. If that is further ahead than the whole wait, a clock
    // was wrong. Then the wait counts from the moment at which the game noticed the mistake (SetBackAt). Don't store
    // the result: today's clock may be the wrong one.
    static std::int64_t EndOfWait(int waitingTime, std::int64_t storedEnd);
    // The same for a day: it ends at the next midnight at the latest.
    static std::int64_t EndOfDay(std::int64_t storedEnd);
    // When the game noticed that a clock was wrong. The first call sets this moment, so call it only in that case.
    static std::int64_t SetBackAt();
    // The latest time that a server has ever told this device. CurrentTime is earlier when the server's clock was set
    // back.
    static std::int64_t LatestServerTime();
    // Seconds until `finishTime`; negative when it has passed.
    static double RemainingTime(std::int64_t finishTime) { return static_cast<double>(finishTime - CurrentTime()); }
    // RemainingTime as a whole number.
    static std::int64_t RemainingTimeInSeconds(std::int64_t finishTime) { return finishTime - CurrentTime(); }
    // The time that the server told at the last handshake. Unlike CurrentTime, it stands still until the next
    // handshake.
    static std::int64_t GetServerTime() { return _serverTime; }
    // The midnight (UTC) that comes next.
    static std::int64_t GetNextResetServerTime();

    // The device's clock, in whole seconds since 1970.
    static std::int64_t UnixTimeNow();
    // Whole seconds from the beginning of 1970 to a date and time in UTC.
    static std::int64_t UnixTimeConvert(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

    // The seconds that a developer has skipped. CurrentTime adds them, but only while cheats are active.
    static inline int timeOffset = 0;
    static void SkipTimeToNextDay() { timeOffset += DAY_AS_SECONDS; }
    static void SkipTime(double seconds) { timeOffset += static_cast<int>(seconds); }

    // A duration in hours and minutes, as "2h 5m". In the last minute it is in seconds, as " 45s". Without hours, the
    // text begins with a blank. When the time is over, it is ":0m".
    static std::string GetTimeHHMMSS(double seconds);
    // A duration for the middle of a line, in the player's language and without blanks around it: "3d 4h", "2h 5m",
    // "45s".
    static std::string GetDuration(double seconds);

private:
    static inline std::int64_t _serverTime = 0;
    static inline int _synchedAt = 0;           // whole seconds from the game's start to the last handshake
    static inline std::int64_t _setBackAt = 0;  // what SetBackAt returns; 0 when no mistake is known
};

}  // namespace vexa
