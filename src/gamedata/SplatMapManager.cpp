#include "gamedata/SplatMapManager.h"

#include "engine/base/Random.h"

namespace vexa {

SplatMapManager& SplatMapManager::Instance() {
    static SplatMapManager instance;
    return instance;
}

const CarCustomizationAssetData* SplatMapManager::FindSplatMapAsset(const std::string& assetId) const {
    const auto found = SplatMapAssetBundle.find(assetId);
    return found == SplatMapAssetBundle.end() ? nullptr : &found->second;
}

std::string SplatMapManager::GetSplatMap(const std::string& assetId) const {
    const CarCustomizationAssetData* skin = FindSplatMapAsset(assetId);
    return skin ? skin->Data.SplatMap : "";
}

std::string SplatMapManager::GetRandomSplatMap() const {
    if (SplatMapAssetBundle.empty()) return {};
    // Returns the id of a skin for an opponent, and not its splat map. The last skin is left to the players:
    // Range(0, last) returns less than `last`. When there is only one skin, opponents get it, too.
    const int last = static_cast<int>(SplatMapAssetBundle.size()) - 1;
    const int drawn = Random::Shared().Range(0, last);
    const auto& [id, skin] = *std::next(SplatMapAssetBundle.begin(), drawn);
    return id;
}

}  // namespace vexa
