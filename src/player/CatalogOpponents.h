#pragma once

#include "player/record/PlayerData.h"

namespace vexa {

// So many different drivers from the catalog, each with a name of his own. More than there are come again. None
// brings more parts than `mostParts`: who starts out meets nobody who is ahead of him in that.
std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount, int mostParts = 0);

}  // namespace vexa
