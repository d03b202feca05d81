#pragma once

#include "engine/base/text/Json.h"

namespace engine {

// Reads a stranger's text. One with more than `mostValues` is refused: in memory, a short value takes fifty times the
// space that it has in the text.
ParsedJson ParseForeignJson(std::string_view text, std::size_t mostValues);

}  // namespace engine
