#include "player/saving/OrvelAssetBundleLoader.h"

#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {

static void LoadSkins() {
    SplatMapManager& skins = SplatMapManager::Instance();
    skins.SplatMapAssetBundle.clear();
    const Json json = Files::ReadJson(Files::Content() / "skins/splatmap.json");
    for (auto& skin : FromJson<std::vector<CarCustomizationAssetData>>(json))
        skins.SplatMapAssetBundle.emplace(skin.Id, skin);
}

void OrvelAssetBundleLoader::Init(const AssetBundleDTO& config, const std::function<void(bool)>& onComplete) {
    // The skins are the only bundle. Without it the game goes on, and each car wears the skin of its model.
    const std::vector<std::string>& files = config.AssetBundleFiles;
    const bool hasSkins = !files.empty() && files.front() == "splatmap";
    if (hasSkins) LoadSkins();
    constexpr bool MayGoOn = true;
    onComplete(MayGoOn);
}

}  // namespace vexa
