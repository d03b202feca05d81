#pragma once

namespace vexa {

// Marks everything as learned on this device. Only a developer's game with `DebugTutorial` reads the marks, at its next
// login.
void CompleteAll();

}  // namespace vexa
