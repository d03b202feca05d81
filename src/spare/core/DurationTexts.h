#pragma once

#include <string>

namespace vexa {

// Durations (in seconds) as the player reads them. A text that would be empty is ":0m" instead.
std::string GetTimeHHMM(double seconds);      // "30h 5m"
std::string GetTimeDDHHMM(double seconds);    // "1d 6h 5m"
std::string GetTimeDDHHMMSS(double seconds);  // "1d 6h:5m"; below a minute " 45s"

}  // namespace vexa
