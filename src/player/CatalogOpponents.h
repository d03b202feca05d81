#pragma once

#include "player/record/PlayerData.h"

namespace vexa {

// So many different drivers from the catalog, each with a name of his own. More than there are come again.
std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount);

}  // namespace vexa
