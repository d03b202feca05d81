#include "core/values/TimeUtils.h"

#include <chrono>
#include <cmath>

#include "core/values/EnvironmentSettings.h"
#include "engine/base/RunningTime.h"

namespace vexa {

static int SecondsSinceStart() { return static_cast<int>(RunningTime::Now()); }

void TimeUtils::SaveServerTime(std::int64_t serverTime) {
    _serverTime = serverTime;
    _serverSynchDelay = SecondsSinceStart();
}

std::int64_t TimeUtils::CurrentTime() {
    const int offset = timeOffset != 0 && EnvironmentSettings::Active().CheatsActive ? timeOffset : 0;
    return _serverTime + SecondsSinceStart() - _serverSynchDelay + offset;
}

std::int64_t TimeUtils::GetNextResetServerTime() { return (CurrentTime() / DAY_AS_SECONDS + 1) * DAY_AS_SECONDS; }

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
        Days = static_cast<int>(whole / 86400);
        TotalHours = static_cast<int>(whole / 3600);
        Hours = TotalHours % 24;
        Minutes = static_cast<int>(whole / 60 % 60);
        Seconds = static_cast<int>(whole % 60);
        IsPositive = seconds > 0;
    }
};

std::string OrOver(std::string text) { return text.empty() ? ":0m" : text; }

// "2h" and the like; nothing for 0 and below.
std::string Part(const char* before, int number, const char* unit) {
    return number > 0 ? before + std::to_string(number) + unit : "";
}

}  // namespace

std::string TimeUtils::GetTimeHHMMSS(double seconds) {
    const Parts time(seconds);
    std::string text = Part("", time.TotalHours, "h") + Part(" ", time.Minutes, "m");
    if (time.TotalHours == 0 && time.Minutes == 0 && time.IsPositive) text += " " + std::to_string(time.Seconds) + "s";
    return OrOver(text);
}

std::string TimeUtils::GetTimeHHMM(double seconds) {
    const Parts time(seconds);
    return OrOver(Part("", time.TotalHours, "h") + Part(" ", time.Minutes, "m"));
}

std::string TimeUtils::GetTimeDDHHMM(double seconds) {
    const Parts time(seconds);
    return OrOver(Part("", time.Days, "d ") + Part("", time.Hours, "h") + Part(" ", time.Minutes, "m"));
}

std::string TimeUtils::GetTimeDDHHMMSS(double seconds) {
    const Parts time(seconds);
    std::string text = Part("", time.Days, "d ") + Part("", time.Hours, "h") + Part(":", time.Minutes, "m");
    if (time.TotalHours == 0 && time.Minutes <= 0 && time.IsPositive) text += " " + std::to_string(time.Seconds) + "s";
    return OrOver(text);
}

}  // namespace vexa
