#pragma once

namespace vexa {

// Notes on this device that nobody has to be taught anything.
void CompleteAll();

}  // namespace vexa
