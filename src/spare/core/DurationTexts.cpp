#include "spare/core/DurationTexts.h"

#include <fmt/format.h>

#include <cstdint>

namespace vexa {

static std::string WriteDuration(double seconds, bool hasDays, const char* beforeMinutes) {
    const auto time = static_cast<std::int64_t>(seconds);
    const std::int64_t days = hasDays ? time / 86400 : 0, hours = time / 3600 - days * 24, minutes = time / 60 % 60;
    std::string text;
    if (days > 0) text += fmt::format("{}d ", days);
    if (hours > 0) text += fmt::format("{}h", hours);
    if (minutes > 0) text += fmt::format("{}{}m", beforeMinutes, minutes);
    if (text.empty()) text = ":0m";
    return text;
}

std::string GetTimeHHMM(double seconds) { return WriteDuration(seconds, false, " "); }

std::string GetTimeDDHHMM(double seconds) { return WriteDuration(seconds, true, " "); }

std::string GetTimeDDHHMMSS(double seconds) {
    const bool isLastMinute = seconds > 0 && seconds < 60;
    return isLastMinute ? fmt::format(" {}s", static_cast<int>(seconds)) : WriteDuration(seconds, true, ":");
}

}  // namespace vexa
