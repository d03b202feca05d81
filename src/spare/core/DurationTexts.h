#pragma once

#include <string>

namespace vexa {

// Durations as the player reads them, in whole minutes. Less than a minute is ":0m".
std::string GetTimeHHMM(double seconds);    // "30h 5m"
std::string GetTimeDDHHMM(double seconds);  // "1d 6h 5m"
// "1d 6h:5m". The last minute is counted in seconds: " 45s".
std::string GetTimeDDHHMMSS(double seconds);

}  // namespace vexa
