#pragma once

#include <string>

namespace vexa {

// Durations (in seconds) as the player reads them. Where nothing is left to tell, they read ":0m".
std::string GetTimeHHMM(double seconds);      // "30h 5m"
std::string GetTimeDDHHMM(double seconds);    // "1d 6h 5m"
std::string GetTimeDDHHMMSS(double seconds);  // "1d 6h:5m"; " 45s" in the last minute, which the others leave out

}  // namespace vexa
