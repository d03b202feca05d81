#pragma once

#include <functional>

#include "backend/GeneralConfig.h"
#include "core/values/MonoSingleton.h"

namespace vexa {

// Opens the bundle that the general configuration names: a file of content/skins. A bundle that is missing or
// damaged counts as an empty one.
class OrvelAssetBundleLoader : public Singleton<OrvelAssetBundleLoader> {
public:
    // Calls back once, with true: the game can always go on.
    void Init(const AssetBundleDTO& config, const std::function<void(bool)>& onComplete);
};

}  // namespace vexa
