#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

// A career track as the catalog lists it. The track itself is content/tracks/<Id>.json.
struct TrackAssetData {
    std::string Id;
    League league = League::Street;

    static void Describe(auto& type) {
        type.Field("Id", &TrackAssetData::Id);
        type.Field("league", &TrackAssetData::league);
    }
};

}  // namespace vexa
