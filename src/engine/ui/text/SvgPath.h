#pragma once

#include <string_view>

struct _cairo;

namespace engine {

// Adds lines and curves to the pen's path. `path` describes them by the commands of SVG, such as "M0 0 L8 5 Z". Returns
// false when the text is damaged; what came before the damage is added.
bool AddSvgPath(_cairo* pen, std::string_view path);

}  // namespace engine
