#pragma once

#include <string>

struct _cairo;

namespace engine {

// Adds the outline of a shape of the icon font, by its name, into a square.
void AddIconPath(_cairo* pen, const std::string& name, double x, double y, double side);

}  // namespace engine
