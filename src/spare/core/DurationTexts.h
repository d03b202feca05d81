#pragma once

#include <string>

namespace vexa {

// Durations as the player reads them.
std::string GetTimeHHMM(double seconds);      // "30h 5m"; less than a minute is ":0m"
std::string GetTimeDDHHMM(double seconds);    // "1d 6h 5m"; less than a minute is ":0m"
std::string GetTimeDDHHMMSS(double seconds);  // "1d 6h:5m"; less than a minute is " 45s", and 0 is ":0m"

}  // namespace vexa
