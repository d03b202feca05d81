#pragma once

#include <string>
#include <string_view>

namespace engine {

// Turns a text that a player has written into one line that can't disturb what stands beside it. Line breaks and other
// blanks become single spaces, and there are none at the ends of the line. Each letter keeps only its first few
// accents. Invisible characters are left out, since some of them turn the direction of writing. So are bytes that are
// no UTF-8.
std::string OneLine(std::string_view text);

}  // namespace engine
