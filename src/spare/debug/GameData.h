#pragma once

#include <any>
#include <map>
#include <memory>
#include <string>

#include "career/RaceObject.h"
#include "player/record/PlayerData.h"

namespace vexa {

// What a dump of the running game holds.
struct GameData {
    std::shared_ptr<PlayerData> Player;
    RaceInfo ActiveRace;
};

// Anything that a tool wants to find again later.
struct StaticData {
    static inline std::map<std::string, std::any> Store;
};

}  // namespace vexa
