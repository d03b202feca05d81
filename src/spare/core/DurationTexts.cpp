#include "spare/core/DurationTexts.h"

#include <fmt/format.h>

#include <cstdint>

namespace vexa {

// "30h 5m", or "" for less than a minute. `beforeMinutes` is a blank or a colon. Without hours, the text begins with
// this sign: " 5m".
static std::string WriteHours(std::int64_t seconds, const char* beforeMinutes) {
    const std::int64_t hours = seconds / 3600, minutes = seconds / 60 % 60;
    std::string text;
    if (hours > 0) text += fmt::format("{}h", hours);
    if (minutes > 0) text += fmt::format("{}{}m", beforeMinutes, minutes);
    return text;
}

// "1d 6h 5m".
static std::string WriteDays(std::int64_t seconds, const char* beforeMinutes) {
    const std::int64_t days = seconds / 86400;
    const std::string hours = WriteHours(seconds % 86400, beforeMinutes);
    return days > 0 ? fmt::format("{}d ", days) + hours : hours;
}

// An empty text becomes ":0m", also in the formats that write a blank before the minutes.
static std::string OrZeroMinutes(const std::string& text) { return text.empty() ? ":0m" : text; }

std::string GetTimeHHMM(double seconds) { return OrZeroMinutes(WriteHours(static_cast<std::int64_t>(seconds), " ")); }

std::string GetTimeDDHHMM(double seconds) { return OrZeroMinutes(WriteDays(static_cast<std::int64_t>(seconds), " ")); }

std::string GetTimeDDHHMMSS(double seconds) {
    const bool isLastMinute = seconds > 0 && seconds < 60;
    if (isLastMinute) return fmt::format(" {}s", static_cast<int>(seconds));
    return OrZeroMinutes(WriteDays(static_cast<std::int64_t>(seconds), ":"));
}

}  // namespace vexa
