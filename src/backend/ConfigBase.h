#pragma once

#include <string>

#include "core/UseEngine.h"

namespace vexa {

// What a document of the game's configuration says of itself. Nothing reads it yet.
struct ConfigBaseDTO {
    std::string Key;
    int LastRefresh = 0;

    static void Describe(auto& type) {
        type.Field("Key", "K", &ConfigBaseDTO::Key);
        type.Field("LastRefresh", "LR", &ConfigBaseDTO::LastRefresh);
    }
};

// What a document says of itself, without the document. Nothing uses it yet.
struct ConfigVersionDTO : ConfigBaseDTO {
    ConfigVersionDTO(std::string key = {}, int lastRefresh = 0) : ConfigBaseDTO{std::move(key), lastRefresh} {}
};

}  // namespace vexa
