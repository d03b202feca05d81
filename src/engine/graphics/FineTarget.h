#pragma once

#include "engine/base/Math.h"

namespace engine {

// What cameras with FineEdges draw into: it keeps four colours for each pixel, and their mean becomes the picture.
class FineTarget {
public:
    // The framebuffer to draw into, for a picture of that size.
    unsigned Open(Vector2 size);
    // Puts the drawn picture into another framebuffer.
    void MoveTo(unsigned framebuffer);

private:
    Vector2 _size;      // of the picture that is drawn now
    Vector2 _capacity;  // of the buffers; they grow for a larger picture and never shrink
    unsigned _framebuffer = 0, _color = 0, _depth = 0;
};

}  // namespace engine
