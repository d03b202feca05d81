#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/text/Json.h"

namespace vexa {

// JSON trees in the binary MessagePack form.
struct MessagePack {
    static std::string Write(const engine::Json& value);
    // None unless the bytes are exactly one value, nested no deeper than 32 and without numbers that aren't finite.
    // Byte strings are read as texts.
    static std::optional<engine::Json> Read(std::string_view bytes);
};

}  // namespace vexa
