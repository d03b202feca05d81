#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

struct AssetBundleDTO {
    std::string AssetBundleServerAddress;
    std::string AssetBundleServerToken;
    std::vector<std::string> AssetBundleFiles;

    static void Describe(auto& type) {
        type.Field("AssetBundleServerAddress", &AssetBundleDTO::AssetBundleServerAddress);
        type.Field("AssetBundleServerToken", &AssetBundleDTO::AssetBundleServerToken);
        type.Field("AssetBundleFiles", &AssetBundleDTO::AssetBundleFiles);
    }
};

struct GeneralConfigDTO {
    AssetBundleDTO AssetBundles;

    static void Describe(auto& type) { type.Field("AssetBundles", &GeneralConfigDTO::AssetBundles); }
};

}  // namespace vexa
