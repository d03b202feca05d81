#pragma once

#include <span>
#include <string>
#include <string_view>

namespace engine {

// Returns the end of a message about an unknown name. For the name "Tirm" it may be `; the nearest is "Trim"`.
// The text is empty when no known name is similar.
std::string NearestHint(std::string_view name, std::span<const std::string_view> known);

}  // namespace engine
