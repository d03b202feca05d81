#pragma once

#include <string>
#include <vector>

namespace vexa {

// `--ghosts`: drives on every track, or on those named. Stores the laps of a fast, an average and a slow driver as the
// ghosts that come with the game. Also stores how quick a lap can be at all, see QuickestLap.
int RecordGhosts(const std::vector<std::string>& arguments);

}  // namespace vexa
