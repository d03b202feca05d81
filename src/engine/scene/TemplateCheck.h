#pragma once

#include <string_view>
#include <vector>

#include "engine/base/text/Describe.h"

namespace engine {

// Finds wrong names in a template: components, fields, calls and other templates that don't exist, and wrong keys, such
// as "child" instead of "children". Each problem tells the line in the file, and the name that was probably meant.
Problems CheckTemplate(const Json& json, std::string_view file);

// All that templates may name.
std::vector<std::string_view> ComponentNames();
std::vector<std::string_view> CallNames();

}  // namespace engine
