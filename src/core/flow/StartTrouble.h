#pragma once

#include <string>

namespace vexa {

// Tells the player why the game can't start, and then ends the program. Title and message are terms of Localization;
// the `reason`, if any, stands below them as it is.
void ShowStartTrouble(const char* title, const char* message, const std::string& reason = "");

}  // namespace vexa
