#pragma once

#include "engine/base/text/Json.h"

namespace engine {

// Reads a stranger's text. In memory a short value takes fifty times its letters: a text with too many values is
// refused.
ParsedJson ParseForeignJson(std::string_view text, std::size_t mostValues);

}  // namespace engine
