#pragma once

#include <memory>

#include "services/AdProvider.h"

namespace vexa {

// The only code that talks to the advertisement service. The service may report the end of an advertisement twice, but
// the callback of Show is called only once.
class OrvelAdMediation {
public:
    explicit OrvelAdMediation(std::unique_ptr<AdProvider> provider) : _provider(std::move(provider)) {}

    void Initialize() { _provider->Initialize(); }
    bool IsAvailable(AdKind kind, const std::string& placement) { return _provider->IsReady(kind, placement); }
    void Show(AdKind kind, const std::string& placement, std::function<void(ShowResult)> callback);

private:
    std::unique_ptr<AdProvider> _provider;
};

}  // namespace vexa
