#pragma once

#include "engine/ui/Atlas.h"

struct _cairo_font_face;

namespace engine {

// A letter in the atlas. Offsets lead from its origin on the baseline to the picture's lower left corner, in pixels.
struct Glyph {
    Atlas::Area Area;
    float Left = 0, Bottom = 0;
};

// `shift` (0..3) moves the letter by quarters of a pixel to the right, so that spacing stays even. `outline` makes the
// letter thicker by that many pixels on every side: drawn behind the plain letter, it is the outline.
const Glyph& FindGlyph(_cairo_font_face* face, unsigned index, float pixelSize, int shift, float outline);

}  // namespace engine
