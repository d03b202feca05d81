#pragma once

namespace vexa {

// Tells the player why the game can't start, and then ends the program. Title and message are terms of Localization.
void ShowStartTrouble(const char* title, const char* message);

}  // namespace vexa
