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
    // The last skin is left out on purpose, unless it is the only one.
    const int last = static_cast<int>(SplatMapAssetBundle.size()) - 1;
    return std::next(SplatMapAssetBundle.begin(), Random::Shared().Range(0, last))->first;
}

}  // namespace vexa
