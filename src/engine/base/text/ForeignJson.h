#pragma once

#include "engine/base/text/Json.h"

namespace engine {

// For a stranger's text. Read, a short value takes fifty times its letters: one that holds more values is refused.
ParsedJson ParseForeignJson(std::string_view text, std::size_t mostValues);

}  // namespace engine
