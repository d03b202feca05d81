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

// Names of preferences.
static constexpr const char* SetBackKey = "ClockSetBackAt";
static constexpr const char* LatestKey = "ClockLatest";

static int SecondsSinceStart() { return static_cast<int>(RunningTime::Now()); }

void TimeUtils::SaveServerTime(std::int64_t serverTime) {
    _serverTime = serverTime;
    _synchedAt = SecondsSinceStart();
    // The moment that SetBackAt has kept. It is forgotten, unless a stored time still lies too far ahead: then
    // SetBackAt keeps it again.
    _setBackAt = Preferences::GetTime(SetBackKey);
    Preferences::Delete(SetBackKey);
    if (serverTime > LatestShown()) Preferences::Set(LatestKey, serverTime);
}

std::int64_t TimeUtils::LatestShown() { return Preferences::GetTime(LatestKey); }

std::int64_t TimeUtils::CurrentTime() {
    const int offset = timeOffset != 0 && EnvironmentSettings::Active().CheatsActive ? timeOffset : 0;
    return _serverTime + SecondsSinceStart() - _synchedAt + offset;
}

static std::int64_t MidnightAfter(std::int64_t time) {
    return (time / TimeUtils::DAY_AS_SECONDS + 1) * TimeUtils::DAY_AS_SECONDS;
}

std::int64_t TimeUtils::GetNextResetServerTime() { return MidnightAfter(CurrentTime()); }

std::int64_t TimeUtils::SetBackAt() {
    if (_setBackAt <= 0 || _setBackAt > CurrentTime()) _setBackAt = CurrentTime();
    Preferences::Set(SetBackKey, _setBackAt);
    return _setBackAt;
}

std::int64_t TimeUtils::NoFurtherThan(int waitingTime, std::int64_t kept) {
    return kept > CalculateTargetTime(waitingTime) ? SetBackAt() + waitingTime : kept;
}

std::int64_t TimeUtils::EndOfDay(std::int64_t kept) {
    return kept > GetNextResetServerTime() ? MidnightAfter(SetBackAt()) : kept;
}

std::int64_t TimeUtils::UnixTimeNow() { return static_cast<std::int64_t>(Time::UnixNow()); }

std::int64_t TimeUtils::UnixTimeConvert(int year, int month, int day, int hour, int minute, int second) {
    using namespace std::chrono;
    const sys_days date = std::chrono::year(year) / month / day;
    return (date.time_since_epoch() + hours(hour) + minutes(minute) + seconds(second)) / seconds(1);
}

namespace {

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

}  // namespace

// Texts like " 45s", with its blank, and ":0m" are meant so.
std::string TimeUtils::GetTimeHHMMSS(double seconds) {
    const Parts time(seconds);
    std::string text;
    if (time.TotalHours > 0) text += std::to_string(time.TotalHours) + "h";
    if (time.Minutes > 0) text += " " + std::to_string(time.Minutes) + "m";
    if (time.TotalHours == 0 && time.Minutes == 0 && time.IsPositive) text += " " + std::to_string(time.Seconds) + "s";
    return text.empty() ? ":0m" : text;
}

std::string TimeUtils::GetDuration(double seconds) {
    const Parts time(seconds);
    const auto write = [](const char* form, const char* english, int number, int minutes = 0) {
        std::string text = Localization::Find("General/Terms/Time/" + std::string(form)).value_or(english);
        const std::string twoDigits = (minutes < 10 ? "0" : "") + std::to_string(minutes);
        for (const auto& [mark, value] : {std::pair("{0}", std::to_string(number)), std::pair("{1}", twoDigits)})
            if (const std::size_t at = text.find(mark); at != std::string::npos) text.replace(at, 3, value);
        return text;
    };
    // Minutes don't matter beside days.
    const std::string hours = time.Hours > 0 ? write("Hours", "{0}h", time.Hours) : "";
    if (time.Days > 0)
        return write(time.Days == 1 ? "Days/One" : "Days", "{0}d", time.Days) + (hours.empty() ? "" : " " + hours);
    if (time.Minutes <= 0) return hours.empty() ? write("Seconds", "{0}s", std::max(time.Seconds, 0)) : hours;
    if (hours.empty()) return write("Minutes", "{0}m", time.Minutes);
    return write("Hours And Minutes", "{0}h {1}m", time.Hours, time.Minutes);
}

}  // namespace vexa
