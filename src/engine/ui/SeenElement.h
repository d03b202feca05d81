#pragma once

#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Graphic;

// A part of the interface that the player sees now.
struct SeenElement {
    Graphic* Shown;
    float Alpha;
    Rectangle Clip;  // masks cut off what lies outside of it, in pixels
};

// What is seen on all canvases, from the back to the front.
std::vector<SeenElement> ListSeen();

}  // namespace engine
