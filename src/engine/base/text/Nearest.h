#pragma once

#include <span>
#include <string>
#include <string_view>

namespace engine {

// The end of a message about an unknown name: `; the nearest is "Trim"` for "Tirm". Empty when none of the known names
// is like it.
std::string NearestHint(std::string_view name, std::span<const std::string_view> known);

}  // namespace engine
