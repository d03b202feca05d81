#pragma once

#include <string_view>
#include <vector>

#include "engine/base/text/Describe.h"

namespace engine {

// Finds what a template names that doesn't exist: components, their fields, calls, and an object's own keys. Each
// problem says where it stands, and the name that was probably meant.
Problems CheckTemplate(const Json& json, std::string_view file);

// All that templates may name.
std::vector<std::string_view> ComponentNames();
std::vector<std::string_view> CallNames();

}  // namespace engine
