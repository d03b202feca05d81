#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/text/Json.h"

namespace vexa {

// JSON trees in the binary MessagePack form.
struct MessagePack {
    static std::string Write(const engine::Json& value);
    // The bytes must be exactly one value, nested up to 32 deep, and all its numbers finite; else the answer is none.
    // Byte strings are read as texts.
    static std::optional<engine::Json> Read(std::string_view bytes);
};

}  // namespace vexa
