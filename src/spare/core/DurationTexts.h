#pragma once

#include <string>

namespace vexa {

// Durations (in seconds) as the player reads them. ":0m" when no time is left.
std::string GetTimeHHMM(double seconds);      // "30h 5m"
std::string GetTimeDDHHMM(double seconds);    // "1d 6h 5m"
std::string GetTimeDDHHMMSS(double seconds);  // "1d 6h:5m", " 45s"

}  // namespace vexa
