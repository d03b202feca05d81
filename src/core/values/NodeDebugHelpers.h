#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

struct NodeDebugHelpers {
    // Draws the lines for this frame, 20 units apart. The first one begins at `x`, `y`, from the upper left corner.
    static void GuiDump(float x, float y, const std::vector<std::string>& lines);
};

}  // namespace vexa
