#pragma once

#include <string>

#include "backend/ConfigDTO.h"
#include "backend/Result.h"

namespace vexa {

class OrvelConfigOverride;

// Fetches the tables of GameConfig from a developer's server, and puts them into an OrvelConfigOverride. When its
// `AllowOverride` is true, the running game uses the new tables at once. A failure is shown on the screen, and changes
// nothing.
class ConfigEditor {
public:
    static void PullConfigs(OrvelConfigOverride& asset) { GetDevConfigs(asset, 0); }

private:
    static void GetDevConfigs(OrvelConfigOverride& target, int retryCount);
    static Result<ConfigDTO> DeserializeHttpResponse(const std::string& body);
    static void ConfigCallback(OrvelConfigOverride& target, const Result<ConfigDTO>& result);
};

}  // namespace vexa
