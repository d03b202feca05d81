#pragma once

#include <functional>

#include "backend/GeneralConfig.h"
#include "core/values/MonoSingleton.h"

namespace vexa {

// Opens the bundle that the general configuration names. A bundle is a file of content/skins, and holds the skins of
// cars. A missing or damaged one counts as empty.
class OrvelAssetBundleLoader : public Singleton<OrvelAssetBundleLoader> {
public:
    // Calls back once, always with true: the game can go on without skins.
    void Init(const AssetBundleDTO& config, const std::function<void(bool)>& onComplete);
};

}  // namespace vexa
