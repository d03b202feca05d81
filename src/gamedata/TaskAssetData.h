#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

// A task of the team board: it counts one statistic.
struct TaskAssetData {
    std::string Id;
    Sprite TaskIcon;
    std::string StatId;

    static void Describe(auto& type) {
        type.Field("Id", &TaskAssetData::Id);
        type.Field("TaskIcon", &TaskAssetData::TaskIcon);
        type.Field("StatId", &TaskAssetData::StatId);
    }
};

}  // namespace vexa
