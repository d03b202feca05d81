#include "spare/core/DurationTexts.h"

#include <fmt/format.h>

#include <cstdint>

namespace vexa {

// Days are written apart, or as 24 hours each.
enum class Days { Apart, AsHours };

// `beforeMinutes` separates the minutes from the hours, and also stands there when there are no hours.
static std::string WriteDuration(double seconds, Days written, const char* beforeMinutes) {
    const auto time = static_cast<std::int64_t>(seconds);
    const std::int64_t days = written == Days::Apart ? time / 86400 : 0;
    const std::int64_t hours = time / 3600 - days * 24, minutes = time / 60 % 60;
    std::string text;
    if (days > 0) text += fmt::format("{}d ", days);
    if (hours > 0) text += fmt::format("{}h", hours);
    if (minutes > 0) text += fmt::format("{}{}m", beforeMinutes, minutes);
    if (text.empty()) text = ":0m";  // with a colon, whatever `beforeMinutes` is
    return text;
}

std::string GetTimeHHMM(double seconds) { return WriteDuration(seconds, Days::AsHours, " "); }

std::string GetTimeDDHHMM(double seconds) { return WriteDuration(seconds, Days::Apart, " "); }

std::string GetTimeDDHHMMSS(double seconds) {
    const bool isLastMinute = seconds > 0 && seconds < 60;
    return isLastMinute ? fmt::format(" {}s", static_cast<int>(seconds)) : WriteDuration(seconds, Days::Apart, ":");
}

}  // namespace vexa
