#pragma once

#include <string>

namespace vexa {

// Durations as the player reads them. Days, hours and minutes that are 0 are left out. When nothing is left, the text
// is ":0m". It is no slip that a text may begin with a colon or a blank.
std::string GetTimeHHMM(double seconds);      // "30h 5m"
std::string GetTimeDDHHMM(double seconds);    // "1d 6h 5m"
std::string GetTimeDDHHMMSS(double seconds);  // "1d 6h:5m"; seconds are told only below a minute: " 45s"

}  // namespace vexa
