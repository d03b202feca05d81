#include "core/values/TimeUtils.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

#include "core/values/EnvironmentSettings.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/base/RunningTime.h"

namespace vexa {

// While the clock runs ahead, the game may store the end of a wait. When the clock is right again, this end lies too
// far ahead: a wait of 4 hours has become one of 3 days. Then the wait begins anew, at the moment when the game noticed
// the mistake. `_setBackAt` is that moment, and the device keeps it under SetBackKey for the next start.
static constexpr const char* SetBackKey = "ClockSetBackAt";
// Under LatestKey, the device keeps the latest time that a server has ever told it.
static constexpr const char* LatestKey = "ClockLatest";

static int SecondsSinceStart() { return static_cast<int>(RunningTime::Now()); }

void TimeUtils::SaveServerTime(std::int64_t serverTime) {
    _serverTime = serverTime;
    _synchedAt = SecondsSinceStart();
    // The device is to keep the moment only as long as a wait needs it. So it is deleted here, and only `_setBackAt`
    // still holds it. If a wait needs the moment, SetBackAt is soon called, and stores it again.
    _setBackAt = Preferences::GetTime(SetBackKey);
    Preferences::Delete(SetBackKey);
    const bool isLatestEver = serverTime > LatestServerTime();
    if (isLatestEver) Preferences::Set(LatestKey, serverTime);
}

std::int64_t TimeUtils::LatestServerTime() { return Preferences::GetTime(LatestKey); }

std::int64_t TimeUtils::CurrentTime() {
    const bool isShifted = timeOffset != 0 && EnvironmentSettings::Active().CheatsActive;
    return _serverTime + SecondsSinceStart() - _synchedAt + (isShifted ? timeOffset : 0);
}

static std::int64_t MidnightAfter(std::int64_t time) {
    return (time / TimeUtils::DAY_AS_SECONDS + 1) * TimeUtils::DAY_AS_SECONDS;
}

std::int64_t TimeUtils::GetNextResetServerTime() { return MidnightAfter(CurrentTime()); }

std::int64_t TimeUtils::SetBackAt() {
    // If the stored moment lies in the future, the clock was wrong then, too, and the moment is of no use.
    const bool isUsable = _setBackAt > 0 && _setBackAt <= CurrentTime();
    if (!isUsable) _setBackAt = CurrentTime();
    Preferences::Set(SetBackKey, _setBackAt);
    return _setBackAt;
}

std::int64_t TimeUtils::EndOfWait(int waitingTime, std::int64_t storedEnd) {
    const bool isTooFar = storedEnd > CalculateTargetTime(waitingTime);
    return isTooFar ? SetBackAt() + waitingTime : storedEnd;
}

std::int64_t TimeUtils::EndOfDay(std::int64_t storedEnd) {
    const bool isTooFar = storedEnd > GetNextResetServerTime();
    return isTooFar ? MidnightAfter(SetBackAt()) : storedEnd;
}

std::int64_t TimeUtils::UnixTimeNow() { return static_cast<std::int64_t>(Time::UnixNow()); }

std::int64_t TimeUtils::UnixTimeConvert(int year, int month, int day, int hour, int minute, int second) {
    using namespace std::chrono;
    const sys_days date = std::chrono::year(year) / month / day;
    return (date.time_since_epoch() + hours(hour) + minutes(minute) + seconds(second)) / seconds(1);
}

namespace {

// A duration as it is written. TotalHours also counts the hours of its days.
struct Parts {
    int Days, Hours, TotalHours, Minutes, Seconds;
    bool IsPositive;

    explicit Parts(double seconds) {
        const auto whole = static_cast<long long>(seconds);
        Days = static_cast<int>(whole / TimeUtils::DAY_AS_SECONDS);
        TotalHours = static_cast<int>(whole / TimeUtils::HOUR_AS_SECONDS);
        Hours = TotalHours % 24;
        Minutes = static_cast<int>(whole / 60 % 60);
        Seconds = static_cast<int>(whole % 60);
        IsPositive = seconds > 0;
    }
};

// Looks up a form such as "{0}h {1}m" in the player's language, or takes `english` if there is no translation. Then
// `number` replaces {0}, and `minutes` replaces {1}.
std::string Translated(const char* form, const char* english, int number, int minutes = 0) {
    constexpr std::size_t MarkLength = 3;  // of "{0}" and "{1}"
    std::string text = Localization::Find("General/Terms/Time/" + std::string(form)).value_or(english);
    for (const auto& [mark, value] : {std::pair("{0}", number), std::pair("{1}", minutes)})
        if (const std::size_t at = text.find(mark); at != std::string::npos)
            text.replace(at, MarkLength, std::to_string(value));
    return text;
}

}  // namespace

std::string TimeUtils::GetTimeHHMMSS(double seconds) {
    const Parts time(seconds);
    std::string text;
    if (time.TotalHours > 0) text += std::to_string(time.TotalHours) + "h";
    if (time.Minutes > 0) text += " " + std::to_string(time.Minutes) + "m";  // also without hours: " 5m"
    const bool isLastMinute = time.TotalHours == 0 && time.Minutes == 0 && time.IsPositive;
    if (isLastMinute) text += " " + std::to_string(time.Seconds) + "s";
    const bool isOver = text.empty();
    return isOver ? ":0m" : text;  // the colon is no mistake: the player reads ":0m" when the time is over
}

std::string TimeUtils::GetDuration(double seconds) {
    const Parts time(seconds);
    const bool hasDays = time.Days > 0, hasHours = time.Hours > 0, hasMinutes = time.Minutes > 0;
    if (hasDays) {  // minutes don't matter beside them
        const std::string days = Translated(time.Days == 1 ? "Days/One" : "Days", "{0}d", time.Days);
        return hasHours ? days + " " + Translated("Hours", "{0}h", time.Hours) : days;
    }
    if (hasHours && hasMinutes) return Translated("Hours And Minutes", "{0}h {1}m", time.Hours, time.Minutes);
    if (hasHours) return Translated("Hours", "{0}h", time.Hours);
    if (hasMinutes) return Translated("Minutes", "{0}m", time.Minutes);
    return Translated("Seconds", "{0}s", std::max(time.Seconds, 0));
}

}  // namespace vexa
