#pragma once

#include <functional>
#include <string>

#include "core/ports/Ads.h"

namespace vexa {

enum class AdKind { RewardedVideo, Interstitial };

// What the game needs of an advertisement service.
class AdProvider {
public:
    virtual ~AdProvider() = default;
    // Called when the player has signed in. From then on, advertisements may be loaded.
    virtual void Initialize() = 0;
    // `placement` is the service's name for the place in the game that offers the advertisement.
    virtual bool IsReady(AdKind kind, const std::string& placement) = 0;
    // Calls `onEnd` exactly once, whatever happens.
    virtual void Show(AdKind kind, const std::string& placement, std::function<void(ShowResult)> onEnd) = 0;
};

// Shows the game's own advertisements.
class LocalAdProvider : public AdProvider {
public:
    void Initialize() override {}
    bool IsReady(AdKind, const std::string&) override;
    void Show(AdKind kind, const std::string& placement, std::function<void(ShowResult)> onEnd) override;
};

}  // namespace vexa
