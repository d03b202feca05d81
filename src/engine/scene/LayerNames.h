#pragma once

#include <string_view>

namespace engine {

// The number of a layer that content/config/layers.json names; 0, with a warning, for an unknown name.
int LayerNamed(std::string_view name);

}  // namespace engine
