#pragma once

#include <memory>

#include "career/RaceObject.h"
#include "player/record/PlayerData.h"

namespace vexa {

// What a dump of the running game holds.
struct GameData {
    std::shared_ptr<PlayerData> Player;
    RaceInfo ActiveRace;
};

}  // namespace vexa
