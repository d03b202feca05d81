#pragma once

#include "core/widgets/ItemDataBaseModel.h"
#include "player/record/PlayerData.h"
#include "protocol/HighscoreRecords.h"

namespace vexa {

// A player as lists show him.
struct PlayerItemData : ItemDataBaseModel {
    int Trophies = 0;
    int LeagueTier = 0;
    std::string Name, Avatar, CountryCode, TeamName;
    int Rank = 0;
    bool VIP = false;

    PlayerItemData() = default;
    explicit PlayerItemData(const PlayerDTO& player);
    explicit PlayerItemData(const PlayerData& player);
    explicit PlayerItemData(const HighscorePlayerDTO& player);
};

}  // namespace vexa
