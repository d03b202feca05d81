#pragma once

namespace vexa {

// Notes on this device that the player has learned everything. Only a developer's game with `DebugTutorial` reads that,
// at its next login.
void CompleteAll();

}  // namespace vexa
