#pragma once

#include <string>
#include <vector>

namespace vexa {

// `--ghosts`: races on every track, or on those named, and stores the best laps of a fast, an average and a slow
// driver as the ghosts that come with the game.
int RecordGhosts(const std::vector<std::string>& arguments);

}  // namespace vexa
