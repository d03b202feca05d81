#include "player/saving/OrvelAssetBundleLoader.h"

#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {

void OrvelAssetBundleLoader::Init(const AssetBundleDTO& config, const std::function<void(bool)>& onComplete) {
    // Only the first bundle is opened, and there is only one yet: the skins of cars.
    const std::string name = config.AssetBundleFiles.empty() ? "" : config.AssetBundleFiles.front();
    if (name == "splatmap") {
        SplatMapManager& skins = SplatMapManager::Instance();
        skins.SplatMapAssetBundle.clear();
        const Json json = Files::ReadJson(Files::Content() / "skins/splatmap.json");
        for (auto& skin : FromJson<std::vector<CarCustomizationAssetData>>(json))
            skins.SplatMapAssetBundle.emplace(skin.Id, skin);
    }
    constexpr bool IsLoaded = true;  // a missing bundle counts as an empty one
    onComplete(IsLoaded);
}

}  // namespace vexa
