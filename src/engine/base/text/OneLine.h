#pragma once

#include <string>
#include <string_view>

namespace engine {

// A foreign text as a line that can't disturb what stands beside it: without line breaks, signs that nobody sees or
// that turn the direction of writing, and heaps of accents. Several blanks become one, those at the ends go, and so do
// bytes that are no UTF-8.
std::string OneLine(std::string_view text);

}  // namespace engine
