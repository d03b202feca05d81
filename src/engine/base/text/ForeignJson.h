#pragma once

#include "engine/base/text/Json.h"

namespace engine {

// Reads a text that may come from anybody. A text with more than `mostValues` values is refused, so that nobody can
// fill the memory: a short value takes fifty times as much space there as in the text.
ParsedJson ParseForeignJson(std::string_view text, std::size_t mostValues);

}  // namespace engine
