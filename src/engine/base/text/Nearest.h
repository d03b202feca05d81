#pragma once

#include <span>
#include <string>
#include <string_view>

namespace engine {

// `; the nearest is "Trim"`, for who wrote "Tirm": empty when none of the known names is like that.
std::string NearestHint(std::string_view name, std::span<const std::string_view> known);

}  // namespace engine
