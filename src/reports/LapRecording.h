#pragma once

#include <string>
#include <vector>

namespace vexa {

// `--ghosts`: drives on every track, or on those named, and stores the laps of a fast, an average and a slow driver as
// the ghosts that come with the game, and how quick a lap can be at all.
int RecordGhosts(const std::vector<std::string>& arguments);

}  // namespace vexa
