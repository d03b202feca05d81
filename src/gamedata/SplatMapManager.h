#pragma once

#include <map>

#include "gamedata/CustomizationCatalog.h"

namespace vexa {

// The car skins: what the asset bundle "splatmap" holds, once it is loaded.
class SplatMapManager {
public:
    static SplatMapManager& Instance();

    // All skins, by asset name. Stays empty when the bundle can't be loaded: cars keep their own skins.
    std::map<std::string, CarCustomizationAssetData> SplatMapAssetBundle;

    bool IsSplatMap(const std::string& assetId) const { return SplatMapAssetBundle.contains(assetId); }
    const CarCustomizationAssetData* FindSplatMapAsset(const std::string& assetId) const;
    // The texture's name; empty for an unknown skin.
    std::string GetSplatMap(const std::string& assetId) const;
    // The id of a skin drawn by lot. The last one is drawn only when there is no other. Empty when there is none.
    std::string GetRandomSplatMap() const;
};

}  // namespace vexa
