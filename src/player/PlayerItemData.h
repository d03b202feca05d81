#pragma once

#include "core/widgets/ItemDataBaseModel.h"
#include "player/record/PlayerData.h"
#include "protocol/HighscoreRecords.h"

namespace vexa {

// A player's row in a list, such as a ranking.
struct PlayerItemData : ItemDataBaseModel {
    int Trophies = 0;
    int LeagueTier = 0;  // no list shows it
    std::string Name, Avatar, CountryCode, TeamName;
    int Rank = 0;
    bool VIP = false;

    PlayerItemData() = default;
    explicit PlayerItemData(const PlayerDTO& player);
    explicit PlayerItemData(const PlayerData& player);
    explicit PlayerItemData(const HighscorePlayerDTO& player);

    // The fields that the device stores for each rival: see RivalsManager.
    static void Describe(auto& type) {
        type.Field("Id", &PlayerItemData::Id);
        type.Field("Trophies", &PlayerItemData::Trophies);
        type.Field("Name", &PlayerItemData::Name);
        type.Field("Avatar", &PlayerItemData::Avatar);
        type.Field("CountryCode", &PlayerItemData::CountryCode);
        type.Field("TeamName", &PlayerItemData::TeamName);
        type.Field("Rank", &PlayerItemData::Rank);
        type.Field("VIP", &PlayerItemData::VIP);
    }
};

}  // namespace vexa
