#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

struct NodeDebugHelpers {
    // Draws the lines for this frame, 20 units apart, from the upper left.
    static void GuiDump(float x, float y, const std::vector<std::string>& lines);
    // Marks a place in the scene with a ball that nothing bumps into.
    static Object& AddMarkerForDebugging(Vector3 position, std::string name);
};

}  // namespace vexa
