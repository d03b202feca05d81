#pragma once

#include <string_view>

namespace vexa {

// The game's own version; the server tells which ones may play. Application::Version repeats it.
inline constexpr std::string_view ClientVersion = "1.0.1";

}  // namespace vexa
