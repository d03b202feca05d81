#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// The file of content/skins that the game opens as it starts. It comes with the game, so both server fields are empty.
struct AssetBundleDTO {
    std::string AssetBundleServerAddress;
    std::string AssetBundleServerToken;
    std::vector<std::string> AssetBundleFiles;  // only the first is opened

    static void Describe(auto& type) {
        type.Field("AssetBundleServerAddress", &AssetBundleDTO::AssetBundleServerAddress);
        type.Field("AssetBundleServerToken", &AssetBundleDTO::AssetBundleServerToken);
        type.Field("AssetBundleFiles", &AssetBundleDTO::AssetBundleFiles);
    }
};

// content/config/general.json.
struct GeneralConfigDTO {
    AssetBundleDTO AssetBundles;

    static void Describe(auto& type) { type.Field("AssetBundles", &GeneralConfigDTO::AssetBundles); }
};

}  // namespace vexa
