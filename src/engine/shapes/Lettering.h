#pragma once

#include <string_view>

#include "engine/shapes/Mesh.h"

namespace engine {

// Makes a text of block letters, like those that stencils paint, for boards and for the road. The text lies in the
// plane z = 0 and can be read by somebody who looks along z. The letters are 1 high and stand on the line y = 0, with
// the middle of the text at x = 0. There are only capitals and digits: any other sign leaves a gap.
Mesh MakeLettering(std::string_view text);

}  // namespace engine
