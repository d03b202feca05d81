#pragma once

#include <string>

struct _cairo;

namespace engine {

// Adds the outline of an icon to the path that `pen` is drawing. `name` is the icon's name in the icon font. The icon
// fills a square with the upper left corner x, y and the given side.
void AddIconPath(_cairo* pen, const std::string& name, double x, double y, double side);

}  // namespace engine
