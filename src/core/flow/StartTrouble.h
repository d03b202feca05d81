#pragma once

namespace vexa {

// In place of a game that can't start: tells the player why, and then ends the program. Both are terms.
void ShowStartTrouble(const char* title, const char* message);

}  // namespace vexa
