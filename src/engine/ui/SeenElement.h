#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Graphic;

// A part of the interface that the player sees now.
struct SeenElement {
    Graphic* Shown;
    float Alpha;
    Rectangle Clip;  // in pixels; masks cut off the rest of the element
};

// The elements that are seen on all canvases, from the back to the front.
std::vector<SeenElement> ListSeen();

}  // namespace engine
