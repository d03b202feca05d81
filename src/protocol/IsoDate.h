#pragma once

#include <chrono>
#include <cstdint>
#include <cstdio>
#include <string>

namespace vexa {

// Dates in UTC as the second backend writes them, such as 2026-05-17T08:30:00Z.
struct IsoDate {
    static std::string Of(std::int64_t unixSeconds) {
        using namespace std::chrono;
        const sys_seconds moment{seconds(unixSeconds)};
        const auto midnight = floor<days>(moment);
        const year_month_day date(midnight);
        const hh_mm_ss time(moment - midnight);
        char text[64];
        std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02dZ", static_cast<int>(date.year()),
                      static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                      static_cast<int>(time.hours().count()), static_cast<int>(time.minutes().count()),
                      static_cast<int>(time.seconds().count()));
        return text;
    }

    // 0 for a text that is no date. The time may be missing, and parts of a second don't count.
    static std::int64_t Read(const std::string& text) {
        using namespace std::chrono;
        int y = 0, hour = 0, minute = 0, second = 0;
        unsigned m = 0, d = 0;
        if (std::sscanf(text.c_str(), "%d-%u-%uT%d:%d:%d", &y, &m, &d, &hour, &minute, &second) < 3) return 0;
        const year_month_day date = year(y) / month(m) / day(d);
        if (!date.ok()) return 0;
        return (sys_days(date).time_since_epoch() + hours(hour) + minutes(minute) + seconds(second)) / seconds(1);
    }
};

}  // namespace vexa
