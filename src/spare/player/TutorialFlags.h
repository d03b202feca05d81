#pragma once

namespace vexa {

// Notes on this device that nobody has to be taught anything.
void CompleteAllTutorials();

}  // namespace vexa
