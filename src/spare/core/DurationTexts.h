#pragma once

#include <string>

namespace vexa {

// Durations (in seconds) as the player reads them. Less than a minute reads ":0m".
std::string GetTimeHHMM(double seconds);      // "30h 5m"
std::string GetTimeDDHHMM(double seconds);    // "1d 6h 5m"
std::string GetTimeDDHHMMSS(double seconds);  // "1d 6h:5m"; only the last minute is told in seconds: " 45s"

}  // namespace vexa
