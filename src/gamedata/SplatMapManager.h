#pragma once

#include <map>

#include "gamedata/CustomizationCatalog.h"

namespace vexa {

// The skins that cars can wear. Each has a splat map: a picture that says where the car's paints lie.
class SplatMapManager {
public:
    static SplatMapManager& Instance();

    // All skins by their ids. OrvelAssetBundleLoader fills this at the start.
    std::map<std::string, CarCustomizationAssetData> SplatMapAssetBundle;

    bool IsSplatMap(const std::string& assetId) const { return SplatMapAssetBundle.contains(assetId); }
    const CarCustomizationAssetData* FindSplatMapAsset(const std::string& assetId) const;
    // The name of the skin's picture; empty for an unknown skin.
    std::string GetSplatMap(const std::string& assetId) const;
    // The id of a skin for a made-up opponent, drawn by lot; empty when there are no skins. The last skin is left to
    // the players, unless there is no other.
    std::string GetRandomSplatMap() const;
};

}  // namespace vexa
