#pragma once

#include "app/Options.h"

namespace vexa {

// Runs the game from the first scene to the last frame; returns the program's exit code.
int RunGame(const Options& options);

}  // namespace vexa
