#pragma once

#include <string_view>

namespace vexa {

// The version of this game. The server tells which versions of the game may play. Application::Version has its own copy
// of this number, so change both.
inline constexpr std::string_view ClientVersion = "1.0.1";

}  // namespace vexa
