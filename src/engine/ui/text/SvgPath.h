#pragma once

#include <string_view>

struct _cairo;

namespace engine {

// Adds path data in the commands of SVG. False when the text is damaged; what came before the damage is added.
bool AddSvgPath(_cairo* pen, std::string_view path);

}  // namespace engine
